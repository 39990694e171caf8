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
import { OptionalToggle } from '../../components/bound/OptionalToggle'
import { ParamSelect } from '../../components/bound/ParamSelect'
import { confirm } from '../../components/controls/confirm'
import { Panel } from '../../components/controls/Panel'
import { FxChangeEffectButton } from '../../components/effects/FxChangeEffectButton'
import { FxSlotControls } from '../../components/effects/FxSlotControls'
import { useConsoleStore } from '../../state/consoleStore'
import { useFxSlots, useHasParam, useString } from '../../state/selectors'

const PLACES = {
  pre: { title: 'Insert 1 · pre', on: P.preInsertOn, slot: P.preInsertSlot, side: 'before' },
  post: { title: 'Insert 2 · post', on: P.postInsertOn, slot: P.postInsertSlot, side: 'after' },
} as const

interface InsertSectionProps {
  strip: StripId
  position: keyof typeof PLACES
}

/** The effect that a strip's signal passes through, set from the strip itself. */
export function InsertSection({ strip, position }: InsertSectionProps) {
  const { palette } = useTheme()
  const { title, on, slot: slotPath, side } = PLACES[position]
  const onKey = paramKey(strip, on)
  const slotKey = paramKey(strip, slotPath)
  const hasOn = useHasParam(onKey)
  const hasSlot = useHasParam(slotKey)
  const slots = useSlots(strip)
  const slot = slotNumber(useString(slotKey, 'NONE'))
  const model = useString(paramKey(fxId(slot ?? 0), P.fxModel), 'NONE')
  if (!hasOn && !hasSlot) return null

  const isLoaded = slot !== undefined && model !== 'NONE'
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
          <ParamSelect
            param={slotKey}
            label="Effect slot"
            options={['NONE', ...slots.map(({ number }) => fxInsertSlotValue(number))]}
            optionLabel={(value) => slotLabel(slots[(slotNumber(value) ?? 0) - 1])}
            fallbackValue="NONE"
            width={300}
            confirmChange={(value) => confirmMove(strip, slots[(slotNumber(value) ?? 0) - 1])}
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
  model: string
  /** Another strip that has the effect inserted. */
  host: StripId | undefined
}

/** Follows what is loaded in each slot and where that is inserted, and nothing else of the effects. */
function useSlots(strip: StripId): readonly Slot[] {
  const count = useFxSlots()
  const numbers = Array.from({ length: count }, (_, at) => at + 1)
  const told = useConsoleStore(
    useShallow(({ values }) =>
      numbers.flatMap((n) => [values[paramKey(fxId(n), P.fxModel)], values[paramKey(fxId(n), P.fxHostStrip)]]),
    ),
  )
  return numbers.map((number, at) => {
    const host = fxHostStrip(numberOf(told[2 * at + 1]))
    return { number, model: textOf(told[2 * at]) || 'NONE', host: host === strip ? undefined : host }
  })
}

const slotNumber = (value: string): number | undefined => Number(/^FX(\d+)$/.exec(value)?.[1]) || undefined

function slotLabel(slot: Slot | undefined): string {
  if (!slot) return 'None'
  const effect = slot.model === 'NONE' ? 'empty' : fxModelName(slot.model)
  return `FX ${slot.number} · ${effect}${slot.host ? ` · on ${stripDefaultLabel(slot.host)}` : ''}`
}

/** An effect is in one place at a time: choosing it here takes it from there. */
async function confirmMove(strip: StripId, slot: Slot | undefined): Promise<boolean> {
  if (!slot?.host) return true
  const host = stripDefaultLabel(slot.host)
  return confirm({
    title: `Move FX ${slot.number} here?`,
    message: `FX ${slot.number} (${fxModelName(slot.model)}) is inserted on ${host}. Inserting it on ${stripDefaultLabel(strip)} takes it off ${host}.`,
    confirmLabel: 'Move it here',
    onDesk: true,
    about: [paramKey(fxId(slot.number), P.fxModel), paramKey(fxId(slot.number), P.fxHostStrip)],
    destructive: true,
  })
}

const textOf = (value: ParamValue | undefined) => (typeof value === 'string' ? value : '')
const numberOf = (value: ParamValue | undefined) => (typeof value === 'number' ? value : undefined)

const Actions = styled('div')({ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 8 })
