/*
 * Offers the console's strips by kind and sends the chosen one to the console as the analyser's
 * source. The choices follow the strip counts of the connected desk's topology. The field shows
 * the source held in the state rather than the pick just made, so it moves once the state does.
 */
import ListSubheader from '@mui/material/ListSubheader'
import MenuItem from '@mui/material/MenuItem'
import TextField from '@mui/material/TextField'
import { useMemo } from 'react'
import { type StripId, type StripKind, stripIds } from '../../../../shared/domain/entities'
import { namedSelect } from '../../components/controls/ChoiceField'
import { NumberedName } from '../../components/strip/NumberedName'
import { rtaService } from '../../services/rtaService'
import { useConsoleStore } from '../../state/consoleStore'
import { RTA_KEYS, useRtaSource } from '../../state/rtaSelectors'
import { useCanWrite } from '../../state/selectors'

/**
 * The order here is the order of the groups in the menu.
 */
const KINDS: readonly { kind: StripKind; heading: string }[] = [
  { kind: 'ch', heading: 'Channels' },
  { kind: 'aux', heading: 'Aux' },
  { kind: 'bus', heading: 'Buses' },
  { kind: 'main', heading: 'Mains' },
  { kind: 'mtx', heading: 'Matrices' },
]

/** Points the console's analyser at a strip. */
export function RtaSourcePicker({ width = 240 }: { width?: number }) {
  const source = useRtaSource()
  const strips = useConsoleStore(({ topology }) => topology?.strips)
  const canWrite = useCanWrite(RTA_KEYS.source)
  // Headings and items come out as one flat list, because the select finds its choices among its
  // direct children.
  const options = useMemo(
    () =>
      KINDS.flatMap(({ kind, heading }) => {
        // Without a topology, or with a kind the desk doesn't have, the count is 0 and the heading
        // is left out along with its strips.
        const offered = stripIds(kind, strips?.[kind] ?? 0)
        if (offered.length === 0) return []
        return [
          <ListSubheader key={kind}>{heading}</ListSubheader>,
          ...offered.map((strip) => (
            <MenuItem key={strip} value={strip}>
              <NumberedName strip={strip} />
            </MenuItem>
          )),
        ]
      }),
    [strips],
  )
  return (
    <TextField
      select
      label="Source"
      value={source ?? ''}
      disabled={!canWrite}
      onChange={({ target }) => void rtaService.setSource(target.value as StripId)}
      slotProps={{
        inputLabel: { shrink: true },
        select: {
          displayEmpty: true,
          // Drawn from the source itself and not from the matching item, so a strip that isn't on
          // offer still shows its name. With displayEmpty this also runs for the empty value and
          // gives the dash.
          renderValue: () => (source ? <NumberedName strip={source} /> : '—'),
          ...namedSelect('RTA source'),
        },
      }}
      sx={{ width }}
    >
      {options}
    </TextField>
  )
}
