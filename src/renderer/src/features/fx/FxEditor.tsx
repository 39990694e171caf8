/*
 * Shows one effects slot in full: a heading with the model's name and description, a button to
 * change the effect, and the controls for its insert and its parameters. The model read from state
 * drives all of this. While it is NONE, the heading and the button are all that remains, as there
 * is nothing to insert or adjust.
 */
import Stack from '@mui/material/Stack'
import Typography from '@mui/material/Typography'
import { fxModel, fxModelName } from '../../../../shared/fx/catalog'
import { fxModelKey, tapTarget } from '../../../../shared/fx/tapTempo'
import { FxChangeEffectButton } from '../../components/effects/FxChangeEffectButton'
import { FxSlotControls } from '../../components/effects/FxSlotControls'
import { useString } from '../../state/selectors'
import { hostNoun, isTablet } from '../../state/tabletMode'
import { InsertControls } from './InsertControls'

/** One slot with all that can be done to it. Create it anew for another slot. */
export function FxEditor({ slot }: { slot: number }) {
  // An empty text counts as NONE too.
  const model = useString(fxModelKey(slot), 'NONE') || 'NONE'
  const description = fxModel(model)?.description
  // The reader passed in answers every key with this model, so the hint follows the model that is
  // rendered.
  const hasTap = tapTarget({ get: () => model }, slot) !== undefined
  return (
    <Stack spacing={1.5}>
      <Stack direction="row" useFlexGap sx={{ flexWrap: 'wrap', alignItems: 'center', columnGap: 2 }}>
        <Typography component="h1" variant="h6">
          FX {slot} · {fxModelName(model)}
        </Typography>
        <Typography variant="body2" color="textSecondary">
          {description}
          {hasTap && ` Tap tempo: Mixer → Add buttons${isTablet() ? ` on the ${hostNoun()}` : ', or Stream Deck'}.`}
        </Typography>
        <span style={{ marginLeft: 'auto' }}>
          <FxChangeEffectButton slot={slot} />
        </span>
      </Stack>
      {model !== 'NONE' && (
        <>
          <InsertControls slot={slot} />
          <FxSlotControls slot={slot} model={model} fit />
        </>
      )}
    </Stack>
  )
}
