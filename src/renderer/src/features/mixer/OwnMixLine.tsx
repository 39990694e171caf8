/*
 * Tells a musician who mixes just for himself whose faders he sees, and offers a button to his own
 * mix. Session selectors supply the permissions and the mix; the button writes the sends target to
 * the UI store, which switches the page.
 */
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { useShallow } from 'zustand/react/shallow'
import type { StripId } from '../../../../shared/domain/entities'
import { useNumberedName } from '../../state/identitySelectors'
import { mixesOnlyForHimself, ownMixOf } from '../../state/ownMix'
import { useSessionStore } from '../../state/sessionStore'
import { type SofTarget, useUiStore } from '../../state/uiStore'
import { FadersLine } from './FadersLine'
import { viewKey } from './mixerView'

/** Leads a musician from faders that aren't his to his mix. */
export function OwnMixLine({ strips }: { strips: readonly StripId[] }) {
  const isMusician = useSessionStore(mixesOnlyForHimself)
  // One strip with a fader he may move is enough.
  const hasMaster = useSessionStore(({ can }) => strips.some((strip) => can({ capability: 'mix.fader', strip })))
  // Compared field by field, so that an equal mix in a new object causes no render.
  const mix = useSessionStore(useShallow(ownMixOf))
  const hasAllMixes = useSessionStore(
    ({ policy, capabilities }) => policy.scope.sendTargets === 'all' && capabilities.has('sends.edit'),
  )
  if (!isMusician) return null
  return (
    <FadersLine role="note">
      {hasMaster ? 'The bright fader is yours.' : 'These faders aren’t yours.'}
      {mix && <ToMix mix={mix} />}
      {!mix && (
        <span>{hasAllMixes ? 'Your mix is under “Sends on Fader”.' : 'No mix is yours yet: ask the engineer.'}</span>
      )}
    </FadersLine>
  )
}

/** Whether it stands above the faders now. */
export function isOwnMixLineShown(): boolean {
  // Reads the stores once without subscribing, so it can be called outside a component but doesn't
  // follow later changes.
  const { sofTarget, spill } = useUiStore.getState()
  return !sofTarget && !spill && mixesOnlyForHimself(useSessionStore.getState())
}

/**
 * Separate because its hook needs a mix, which may be missing.
 */
function ToMix({ mix }: { mix: SofTarget }) {
  const label = useNumberedName(mix.strip)
  return (
    <Button
      variant="outlined"
      size="small"
      color="inherit"
      sx={{ flexShrink: 0, maxWidth: '65%' }}
      onClick={() => {
        // The mix takes over the place in the inputs: if their bank starts at 8, so does his, or
        // at 0 if none is stored.
        const { mixerBankStart, setMixerBankStart, setSofTarget } = useUiStore.getState()
        // Who has got lost among the mixes that feed his own asks for his inputs.
        setMixerBankStart(viewKey({ mode: 'sof', target: mix }), mixerBankStart.inputs ?? 0)
        // Set after the bank start, so that the view finds it when it opens.
        setSofTarget(mix)
      }}
    >
      <Typography component="span" variant="inherit" noWrap>
        My mix: {label}
      </Typography>
    </Button>
  )
}
