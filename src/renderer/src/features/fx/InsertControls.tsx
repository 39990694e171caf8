/*
 * Shows which strip an effects slot is inserted on, and lets the user bypass, remove, insert or
 * move it. The present place comes from useHost, while target and position hold a choice that has
 * no effect until the insert button hands it to fxService. The strips on offer come from
 * useInserts, which keeps those whose insert the console has and the session's policy lets the
 * user write. The knob for the return level works on the host strip's fader parameter.
 */
import Button from '@mui/material/Button'
import { styled, useTheme } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import { useMemo, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { STRIP_KINDS, type StripId, stripIds } from '../../../../shared/domain/entities'
import { FADER_MAX_DB, FADER_MIN_DB, P, type ParamRange, paramKey } from '../../../../shared/domain/params'
import { fxModelName } from '../../../../shared/fx/catalog'
import { type InsertPosition, insertOnKey, insertSlotKey, isLeftBehind, namedSlot } from '../../../../shared/fx/inserts'
import { fxModelKey } from '../../../../shared/fx/tapTempo'
import { writableBy } from '../../../../shared/permissions/permissions'
import { formatDb, SILENT_DB } from '../../../../shared/utils/faderLaw'
import { ParamKnob } from '../../components/bound/ParamKnob'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { StateButton } from '../../components/controls/StateButton'
import { NumberedName } from '../../components/strip/NumberedName'
import { fxService } from '../../services/fxService'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { useCan, useCanWrite } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'
import { useHost } from './useHost'

const FADER: ParamRange = { min: FADER_MIN_DB, max: FADER_MAX_DB, step: 0.5, scale: 'fader' }
/**
 * At or below the silent limit a number would mean little, so the text is -∞ without a unit.
 */
const readLevel = (db: number) => (db <= SILENT_DB ? '-∞' : `${formatDb(db)} dB`)

/** Which strip an effect works on. Create it anew for another slot, which has targets of its own. */
export function InsertControls({ slot }: { slot: number }) {
  const { host, insertOn } = useHost(slot)
  const { colors } = useTheme().wing
  const mayRoute = useCan({ capability: 'routing.edit' })
  // A hook must run on every render, so without a host it asks about a fixed key. The next line
  // then disregards the answer.
  const maySwitchHost = useCanWrite(insertOnKey(host ?? ANY_HOST))
  // The right to edit routing is needed in any case. A slot that sits on a strip also needs write
  // access to that strip's insert switch, since a move or removal affects it.
  const mayChangeHost = mayRoute && (maySwitchHost || !host)
  // Undefined until a strip is picked, which keeps the insert button disabled.
  const [target, setTarget] = useState<StripId>()
  const [position, setPosition] = useState<InsertPosition>('post')
  const offered = useInserts()
  // The selector builds a new array on each run. Comparing the entries with useShallow avoids a
  // render for every other change of a value. The names run parallel to offered[position] and are
  // matched to the strips by index below.
  const names = useConsoleStore(
    useShallow(({ values }) => offered[position].map((strip) => numberedName(values, strip))),
  )

  // On the strip's own page its insert is in sight, here it isn't.
  const replaced = useConsoleStore(({ values }) => {
    // Names the effect that would be pushed out of the chosen insert. It stays undefined while no
    // strip is chosen, and when the insert counts as left behind, names no slot or already holds
    // this one.
    const slotKey = target && insertSlotKey({ strip: target, position })
    if (!slotKey || isLeftBehind(slotKey, (key) => values[key])) return undefined
    const other = namedSlot(values[slotKey])
    return !other || other === slot ? undefined : `FX ${other} · ${fxModelName(`${values[fxModelKey(other)]}`)}`
  })

  const choosePosition = (next: InsertPosition | null) => {
    // An exclusive button group reports null when the pressed button is clicked again. Ignoring
    // that keeps one position chosen.
    if (!next) return
    setPosition(next)
    // An aux has an insert before its processing only.
    if (target && !offered[next].includes(target)) setTarget(undefined)
  }

  // The bypass button shows the opposite of insertOn, so a click can pass insertOn as the new
  // bypass state: true while the insert is on, which bypasses it, and false while it is off, which
  // brings it back.
  return (
    <Box>
      <Row>
        {host ? (
          <>
            <span>
              Inserted on{' '}
              <b>
                <NumberedName strip={host.strip} />
              </b>{' '}
              ({host.position})
            </span>
            <StateButton
              active={!insertOn}
              activeColor={colors.mute}
              aria-label={`Bypass FX ${slot}`}
              disabled={!mayChangeHost}
              onClick={() => void fxService.setBypass(slot, insertOn)}
            >
              BYPASS
            </StateButton>
            <Button
              size="medium"
              variant="outlined"
              color="inherit"
              disabled={!mayChangeHost}
              onClick={() => void fxService.remove(slot)}
            >
              Remove from insert
            </Button>
          </>
        ) : (
          <span>Not inserted on any strip</span>
        )}
      </Row>
      <Row>
        <ChoiceField
          label="Insert on"
          value={target ?? ''}
          choices={offered[position].map((strip, at) => ({ value: strip, label: names[at] ?? strip }))}
          width={200}
          disabled={!mayChangeHost}
          onChange={(strip) => setTarget(strip as StripId)}
        />
        <ToggleButtonGroup
          exclusive
          aria-label="Insert position"
          value={position}
          onChange={(_, next: InsertPosition | null) => choosePosition(next)}
        >
          <ToggleButton value="pre">Pre</ToggleButton>
          <ToggleButton value="post">Post</ToggleButton>
        </ToggleButtonGroup>
        <Button
          size="medium"
          variant="outlined"
          disabled={!mayChangeHost || !target}
          onClick={() => target && void fxService.insert(slot, target, position)}
        >
          {host ? 'Move here' : 'Insert'}
        </Button>
        {replaced && <span>Takes the place of {replaced}</span>}
      </Row>
      {host && (
        <Row>
          <ParamKnob
            param={paramKey(host.strip, P.fader)}
            label="Return level"
            size={48}
            range={FADER}
            format={readLevel}
          />
          <small>WING effects run in inserts; the return level is the host strip's fader.</small>
        </Row>
      )}
    </Box>
  )
}

/**
 * Gives the permission hook in InsertControls a valid key while the slot has no host. No insert is
 * ever written through it.
 */
const ANY_HOST = { strip: 'ch.1', position: 'pre' } as const

/** The user's strips that have an insert at each position: sent to another, an effect would only leave its own. */
function useInserts(): Record<InsertPosition, readonly StripId[]> {
  // Each subscription takes just the part it needs, so a fader that moves doesn't cause the lists
  // to be built again.
  const descriptors = useConsoleStore((console) => console.descriptors)
  const counts = useConsoleStore(({ topology }) => topology?.strips)
  const policy = useSessionStore((session) => session.policy)
  return useMemo(() => {
    // Without a topology the counts are 0, so no strip is offered.
    const strips = STRIP_KINDS.flatMap((kind) => stripIds(kind, counts?.[kind] ?? 0))
    const mayWrite = writableBy(policy)
    // An insert exists if its slot key is among the descriptors. Asking per position is what lets
    // a strip appear under pre and be absent under post. The order of STRIP_KINDS is kept.
    const having = (position: InsertPosition) =>
      strips
        .map((strip) => ({ strip, key: insertSlotKey({ strip, position }) }))
        .filter(({ key }) => key in descriptors && mayWrite(key))
        .map(({ strip }) => strip)
    // Both lists are built at once, because choosePosition looks into the one for the next
    // position before it is shown.
    return { pre: having('pre'), post: having('post') }
  }, [descriptors, counts, policy])
}

/**
 * A styled div of this file, not the Box of MUI. The rule for buttons of inherited colour gives
 * "Remove from insert" a border in the divider's colour.
 */
const Box = styled('div')(({ theme: { palette, shape, spacing } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: spacing(1, 2),
  padding: spacing(1, 1.5),
  border: `1px solid ${palette.divider}`,
  borderRadius: shape.borderRadius,
  fontSize: 14,
  '& .MuiButton-colorInherit': { borderColor: palette.divider },
  '& small': { color: palette.text.secondary },
}))

const Row = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1),
}))
