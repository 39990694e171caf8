/*
 * Shows one of a strip's two inserts, with the choice of its FX slot and the controls of the
 * effect in it. What is inserted is read from the console store, and useSlots adds the model and
 * the other host of each slot for the list. A choice goes through choose, which either writes the
 * insert's slot itself or, for an effect with a host, has confirmMove ask first and leaves the
 * move to the FX service.
 */
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { styled, useTheme } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { Link } from 'react-router'
import { useShallow } from 'zustand/react/shallow'
import { fxId, type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, type ParamValue, paramKey } from '../../../../shared/domain/params'
import { fxModelName } from '../../../../shared/fx/catalog'
import { fxHostStrip, fxInsertSlotValue } from '../../../../shared/fx/host'
import {
  hostOf,
  type Insert,
  type InsertPosition,
  insertOnKey,
  insertSlotKey,
  isLeftBehind,
  namedSlot,
} from '../../../../shared/fx/inserts'
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { ChoiceField } from '../../components/controls/ChoiceField'
import { confirm } from '../../components/controls/confirm'
import { Panel } from '../../components/controls/Panel'
import { FxChangeEffectButton } from '../../components/effects/FxChangeEffectButton'
import { FxSlotControls } from '../../components/effects/FxSlotControls'
import { consoleService } from '../../services/consoleService'
import { fxService } from '../../services/fxService'
import { notify } from '../../services/notices'
import { getParam, useConsoleStore } from '../../state/consoleStore'
import { useCanWrite, useFxSlots, useHasParam, useString } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'

/**
 * The side completes the sentence shown while nothing is inserted.
 */
const PLACES = {
  pre: { title: 'Insert 1 · pre', side: 'before' },
  post: { title: 'Insert 2 · post', side: 'after' },
} as const

interface InsertSectionProps {
  strip: StripId
  position: InsertPosition
}

/** The effect that a strip's signal passes through, set from the strip itself. */
export function InsertSection({ strip, position }: InsertSectionProps) {
  const { palette } = useTheme()
  const { title, side } = PLACES[position]
  const onKey = insertOnKey({ strip, position })
  const slotKey = insertSlotKey({ strip, position })
  const hasOn = useHasParam(onKey)
  const hasSlot = useHasParam(slotKey)
  const canWrite = useCanWrite(slotKey)
  const slots = useSlots(strip)
  // Somebody may have taken it to another strip at the desk.
  const slot = useConsoleStore(({ values }) =>
    isLeftBehind(slotKey, (key) => values[key]) ? undefined : namedSlot(values[slotKey]),
  )
  // A hook can't be skipped, so without a slot the key is built for slot 0. What comes back then
  // is not used, because isLoaded asks for a slot first.
  const model = useString(paramKey(fxId(slot ?? 0), P.fxModel), 'NONE')
  // One of the two parameters is enough to keep the panel; if the slot is the one that is missing,
  // its list is disabled.
  if (!hasOn && !hasSlot) return null

  // Three cases follow: no slot, a slot with nothing in it and a slot with an effect. Slot 3 with
  // the model NONE, for example, leads to the message that FX 3 is empty and a button to change
  // that.
  const isLoaded = slot !== undefined && model !== 'NONE'
  // In the list 0 means None and slots count from 1, so slot 3 is found at slots[2]. None reads
  // slots[-1], which is undefined and makes choose clear the insert.
  return (
    <Panel
      title={title}
      actions={
        <Actions>
          {isLoaded && (
            <>
              <Button component={Link} to={`/fx?slot=${slot}`} size="small">
                Open FX {slot} on the FX page
              </Button>
              <FxChangeEffectButton slot={slot} size="small" variant="outlined" />
            </>
          )}
          <ChoiceField
            // A list that is open belongs to this insert alone.
            key={slotKey}
            label="Effect slot"
            value={slot ?? 0}
            choices={[
              { value: 0, label: 'None' },
              ...slots.map((each) => ({ value: each.number, label: slotLabel(each) })),
            ]}
            width={300}
            disabled={!hasSlot || !canWrite}
            onChange={(number) => void choose({ strip, position }, slots[number - 1])}
          />
          <OptionalToggle
            param={onKey}
            activeColor={palette.success.main}
            aria-label={`${stripDefaultLabel(strip)} ${position} insert on`}
          >
            ON
          </OptionalToggle>
        </Actions>
      }
    >
      {slot === undefined && (
        <Typography color="textSecondary">
          No effect inserted. Choose an FX slot to insert one {side} the channel’s processing.
        </Typography>
      )}
      {slot !== undefined && !isLoaded && (
        <Alert severity="info" action={<FxChangeEffectButton slot={slot} variant="text" />}>
          FX {slot} is empty.
        </Alert>
      )}
      {isLoaded && <FxSlotControls key={slot} slot={slot} model={model} fit />}
    </Panel>
  )
}

interface Slot {
  number: number
  /**
   * Is NONE for an empty slot and also while the store has no model for it.
   */
  model: string
  /** Another strip that has the effect inserted. */
  host: StripId | undefined
}

/** Follows what is loaded in each slot and where that is inserted, and nothing else of the effects. */
function useSlots(strip: StripId): readonly Slot[] {
  const count = useFxSlots()
  const numbers = Array.from({ length: count }, (_, at) => at + 1)
  // Two values for each slot in one flat list, because useShallow compares item by item: pairs in
  // arrays of their own would be new every time and render on every store change. Slot 3 is at
  // place 2, so its model is told[4] and its host told[5].
  const told = useConsoleStore(
    useShallow(({ values }) =>
      numbers.flatMap((n) => [values[paramKey(fxId(n), P.fxModel)], values[paramKey(fxId(n), P.fxHostStrip)]]),
    ),
  )
  return numbers.map((number, at) => {
    const host = fxHostStrip(numberOf(told[2 * at + 1]))
    // The strip itself doesn't count as a host, so its own effect is listed without a place and
    // can go to its other insert without a question.
    return { number, model: textOf(told[2 * at]) || 'NONE', host: host === strip ? undefined : host }
  })
}

function slotLabel(slot: Slot): string {
  const effect = slot.model === 'NONE' ? 'empty' : fxModelName(slot.model)
  // An empty slot without another host reads FX 3 · empty; a host adds its label at the end.
  return `FX ${slot.number} · ${effect}${slot.host ? ` · on ${stripDefaultLabel(slot.host)}` : ''}`
}

/**
 * The host is looked up at the moment of the choice. Without a slot, or when hostOf finds no host,
 * the insert's slot parameter is written directly, and NONE clears it.
 */
async function choose(insert: Insert, slot: Slot | undefined): Promise<void> {
  const host = slot && hostOf(slot.number, getParam)
  if (!slot || !host) {
    await consoleService.set(insertSlotKey(insert), slot ? fxInsertSlotValue(slot.number) : 'NONE')
    return
  }
  if (await confirmMove(insert.strip, slot)) await fxService.insert(slot.number, insert.strip, insert.position)
}

/** An effect is in one place at a time: choosing it here takes it from there. */
async function confirmMove(strip: StripId, slot: Slot): Promise<boolean> {
  if (!slot.host) return true
  const host = stripDefaultLabel(slot.host)
  // This runs in an event and not in a render, so the session is read with getState instead of the
  // hook. Without the right to set the other strip's insert, a notice explains why and nothing is
  // written.
  if (!useSessionStore.getState().canWrite(insertSlotKey({ strip: slot.host, position: 'pre' }))) {
    notify('info', `FX ${slot.number} stays on ${host}, which isn’t yours to set.`)
    return false
  }
  return confirm({
    title: `Move FX ${slot.number} here?`,
    message: `FX ${slot.number} (${fxModelName(slot.model)}) is inserted on ${host}. Inserting it on ${stripDefaultLabel(strip)} takes it off ${host}.`,
    confirmLabel: 'Move it here',
    onDesk: true,
    about: [paramKey(fxId(slot.number), P.fxModel), paramKey(fxId(slot.number), P.fxHostStrip)],
    destructive: true,
  })
}

/**
 * Store values may be absent or of another type. An empty text then becomes NONE in useSlots, and
 * undefined is handed on to fxHostStrip.
 */
const textOf = (value: ParamValue | undefined) => (typeof value === 'string' ? value : '')
const numberOf = (value: ParamValue | undefined) => (typeof value === 'number' ? value : undefined)

const Actions = styled('div')({ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 8 })
