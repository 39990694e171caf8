/*
 * Shows what the console reports about its own health: clock, AES50 ports, StageConnect and
 * whether it takes changes over OSC. The rows read their parameters by key through the selector
 * hooks and turn them into a coloured chip, with details beside it. AES50 and StageConnect share
 * one lookup from status word to chip, in which an unknown word counts as no link.
 */
import Box from '@mui/material/Box'
import Chip, { type ChipProps } from '@mui/material/Chip'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import { type Aes50Port, aes50Path, P, paramKey } from '../../../../shared/domain/params'
import { HintTooltip } from '../../components/controls/HintTooltip'
import { useBool, useHasParam, useNumber, useString } from '../../state/selectors'
import { ink } from '../../theme/ink'
import { Card } from './Card'

const LOCK = paramKey('sys', P.clockLock)

/** What to look at when the audio or the control of a console misbehaves. */
export function DiagnosticsCard() {
  // The lock parameter stands for the whole set: without it there is no card, rather than rows of
  // fallback values that look like readings. No other hook follows in this component, so returning
  // early keeps the order of hooks intact.
  if (!useHasParam(LOCK)) return null
  return (
    <Card title="Console health">
      <Rows>
        <ClockRow />
        <Aes50Row port="A" />
        <Aes50Row port="B" />
        <Aes50Row port="C" />
        <StageConnectRow />
      </Rows>
      <RemoteControlChip />
    </Card>
  )
}

function ClockRow() {
  const locked = useBool(LOCK)
  const source = useString(paramKey('sys', P.clockSource))
  const rate = useNumber(paramKey('sys', P.clockRate))
  const drift = useNumber(paramKey('sys', P.clockPpm))
  // A rate or drift of 0 counts as not reported and drops out along with its separator. The rate
  // is rounded to a tenth of a kilohertz: 44100 becomes 441, then 44.1 kHz, and 48000 becomes 48
  // kHz.
  const facts = [source || '—', rate !== 0 && `${Math.round(rate / 100) / 10} kHz`, drift !== 0 && `${drift} ppm`]
  return (
    <Row name="Clock">
      <StateChip color={locked ? 'success' : 'error'} label={locked ? 'Locked' : 'Not locked'} />
      <span>{facts.filter(Boolean).join(' · ')}</span>
    </Row>
  )
}

function Aes50Row({ port }: { port: Aes50Port }) {
  const status = useString(paramKey('sys', aes50Path(port, 'status')))
  const remote = useString(paramKey('sys', aes50Path(port, 'remote')))
  const device = useString(paramKey('sys', aes50Path(port, 'device')))
  const corrected = useNumber(paramKey('sys', aes50Path(port, 'errors')))
  const uncorrected = useNumber(paramKey('sys', aes50Path(port, 'errorsUnc')))
  // The names that are present are joined. With neither, a device that is plugged in but unnamed
  // gets a substitute text, and for other statuses this is false, so no empty span is drawn.
  const names =
    [remote, device].filter(Boolean).join(' · ') || (status.toUpperCase() === 'UPD' && 'device not identified')
  return (
    <Row name={`AES50 ${port}`}>
      <LinkChip status={status} />
      {names && <span>{names}</span>}
      {(corrected > 0 || uncorrected > 0) && (
        <HintTooltip title={ERRORS_HINT}>
          <Box
            component="span"
            sx={{ font: '12px var(--cv-mono)', color: ink(uncorrected > 0 ? 'error.main' : 'text.secondary') }}
          >
            {corrected} corrected · {uncorrected} uncorrected
          </Box>
        </HintTooltip>
      )}
    </Row>
  )
}

function StageConnectRow() {
  return (
    <Row name="StageConnect">
      <LinkChip status={useString(paramKey('sys', P.stageConnectStatus))} />
      <span>{useString(paramKey('sys', P.stageConnectDevices))}</span>
    </Row>
  )
}

function RemoteControlChip() {
  const readOnly = useBool(paramKey('sys', P.oscReadOnly))
  return (
    <Chip
      variant="outlined"
      size="small"
      color={readOnly ? 'error' : 'success'}
      label={readOnly ? 'OSC read-only: changes from this app are ignored' : 'Accepts changes from this app'}
      sx={{ mt: 1.5, color: ink(readOnly ? 'error.main' : 'success.main') }}
    />
  )
}

function LinkChip({ status }: { status: string }) {
  // The hint is split off because it belongs to the tooltip, while the rest is spread onto the
  // chip. Upper-casing lets 'ok' find OK; an empty or unknown status falls back to NO_LINK.
  const { hint = '', ...chip } = LINK_CHIPS[status.toUpperCase()] ?? NO_LINK
  return (
    <HintTooltip title={hint}>
      <StateChip {...chip} />
    </HintTooltip>
  )
}

type LinkChipLook = Pick<ChipProps, 'label' | 'color' | 'variant'> & { hint?: string }

const LINK_CHIPS: Readonly<Record<string, LinkChipLook>> = {
  OK: { label: 'OK', color: 'success' },
  ERR: { label: 'Error', color: 'error' },
  // The console never says more about a device that it can't name, so this is no fault.
  UPD: {
    label: 'Device present',
    color: 'info',
    hint: 'A device the WING doesn’t identify by name is plugged in (e.g. a Klark Teknik DN9650 bridge). The WING reports this whether or not the device is locked: check the device’s AES50 light is solid.',
  },
}

const NO_LINK: LinkChipLook = { label: 'No link', variant: 'outlined' }

const ERRORS_HINT =
  "Corrected errors are repaired by the link (a few at start-up are normal); uncorrected errors lose audio. The counts are the WING's own, since it last started or they were reset on the desk."

/**
 * Returns a fragment, as both elements must be direct children of the list to land in the two
 * columns of its grid.
 */
function Row({ name, children }: { name: string; children: ReactNode }) {
  return (
    <>
      <Typography component="dt" variant="body2" sx={{ fontWeight: 700 }}>
        {name}
      </Typography>
      <Typography
        component="dd"
        variant="body2"
        sx={{ m: 0, display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1 }}
      >
        {children}
      </Typography>
    </>
  )
}

const Rows = styled('dl')(({ theme }) => ({
  margin: 0,
  display: 'grid',
  gridTemplateColumns: '110px minmax(0, 1fr)',
  alignItems: 'center',
  gap: theme.spacing(1, 1.5),
}))

/**
 * The common minimum width lets the text after the chips line up from row to row.
 */
const StateChip = styled((props: ChipProps) => <Chip size="small" {...props} />)({ minWidth: 120 })
