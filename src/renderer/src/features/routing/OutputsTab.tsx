/*
 * Lists the physical outputs of one family with what each of them plays, and opens the block patch
 * dialog for that family. Families and their sizes come from the topology that the console
 * reported, and a chip for each one chooses which is shown. From family and number each row
 * derives its parameter keys, and reads its values from the store by them. As with the inputs, a
 * long list is drawn in two steps.
 */
import MergeIcon from '@mui/icons-material/CallMerge'
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import Typography from '@mui/material/Typography'
import { memo, useDeferredValue, useState } from 'react'
import { groupLabel, outputTarget } from '../../components/routing/patching'
import { useConsoleStore } from '../../state/consoleStore'
import { useNumber, useString } from '../../state/selectors'
import { BlockPatchDialog } from './BlockPatchDialog'
import { Column, FIRST_ROWS, PointList, PointRow, Toolbar } from './rows'
import { SourcePicker } from './SourcePicker'
import { SourceText } from './SourceText'

/**
 * Stands in while the store has no description of the outputs' source parameter.
 */
const JUST_OFF: readonly string[] = ['OFF']

/** What the physical outputs play, one family at a time. */
export function OutputsTab({ mayEdit }: { mayEdit: boolean }) {
  // The empty fallback stands outside the selector. Made inside, it would be a new object at each
  // read and look like a change of the store.
  const sizes = useConsoleStore(({ topology }) => topology?.outputGroups) ?? {}
  const [chosen, setChosen] = useState<string>()
  const [patching, setPatching] = useState(false)
  const families = Object.keys(sizes)
  // The choice holds as long as that family has outputs. If another console reports none for it,
  // the page falls back to the first family instead of showing an empty list.
  const family = chosen !== undefined && (sizes[chosen] ?? 0) > 0 ? chosen : families[0]
  const count = family === undefined ? 0 : (sizes[family] ?? 0)
  // Also delays the growth when the family changes: going from 8 outputs to 48 draws 8 rows of the
  // new family first and then all 48. Going from 48 to 8, the slice is limited by the 8 outputs
  // there are.
  const rows = useDeferredValue(count, FIRST_ROWS)
  // Output 1 speaks for its whole family when the source groups are looked up. The empty name
  // keeps this line working without a family, because the hook below has to run before the early
  // return.
  const firstGroup = outputTarget(family ?? '', 1).groupKey
  const groups = useConsoleStore(({ descriptors }) => descriptors[firstGroup]?.enumValues) ?? JUST_OFF
  if (family === undefined) {
    return (
      <Alert severity="info" sx={{ my: 2 }}>
        The console did not report any outputs.
      </Alert>
    )
  }

  // Outputs count from 1: a count of 3 gives 1, 2 and 3.
  const outputs = Array.from({ length: count }, (_, at) => at + 1)
  return (
    <>
      <Toolbar>
        {families.map((each) => (
          <Chip
            key={each}
            label={`${groupLabel(each)} (${sizes[each]})`}
            color={each === family ? 'primary' : 'default'}
            variant={each === family ? 'filled' : 'outlined'}
            onClick={() => setChosen(each)}
            sx={{ height: 40, borderRadius: 20, fontSize: 14 }}
          />
        ))}
        <Button
          variant="contained"
          startIcon={<MergeIcon />}
          disabled={!mayEdit}
          onClick={() => setPatching(true)}
          sx={{ ml: 'auto' }}
        >
          Block patch…
        </Button>
      </Toolbar>
      <PointList aria-label={`${groupLabel(family)} outputs`}>
        {outputs.slice(0, rows).map((index) => (
          <OutputRow key={`${family}${index}`} family={family} index={index} />
        ))}
      </PointList>
      {patching && (
        <BlockPatchDialog
          title={`Block patch ${groupLabel(family)} outputs`}
          targets={outputs.map((index) => outputTarget(family, index))}
          groups={groups}
          onClose={() => setPatching(false)}
        />
      )}
    </>
  )
}

/**
 * Family and number are plain values, so rows that keep both are skipped when the page renders for
 * another reason.
 */
const OutputRow = memo(function OutputRow({ family, index }: { family: string; index: number }) {
  // A new object at each render, but its fields are passed on one by one, so the memoised picker
  // compares those and not the object.
  const target = outputTarget(family, index)
  const group = useString(target.groupKey) || 'OFF'
  const source = useNumber(target.indexKey, 1)
  return (
    <PointRow>
      <Column style={{ width: 170 }}>
        <b>{target.label}</b>
      </Column>
      <SourcePicker {...target} />
      <Column style={{ width: 200 }}>
        {group === 'OFF' ? (
          <Typography component="span" color="textSecondary">
            Not patched
          </Typography>
        ) : (
          <SourceText group={group} index={source} />
        )}
      </Column>
    </PointRow>
  )
})
