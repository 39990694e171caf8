/*
 * Binds a strip's mute and solo parameters to toggle keys, which differ in colour, text and
 * whether they are there for each strip.
 */
import type { StripId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { useSoloText } from '../../state/useSoloText'
import { OptionalToggle } from '../bound/OptionalToggle'
import { ParamToggle } from '../bound/ParamToggle'
import type { StateButtonProps } from '../controls/StateButton'

/**
 * Only size and styling can be handed in besides: parameter and active colour are fixed by each
 * key.
 */
interface StripKeyProps extends Pick<StateButtonProps, 'size' | 'sx'> {
  strip: StripId
  /** What the strip is called on the page. */
  label: string
}

/**
 * The spoken name includes the label, since MUTE alone would sound the same on each strip.
 */
export const MuteKey = ({ strip, label, ...look }: StripKeyProps) => (
  <ParamToggle {...look} param={paramKey(strip, P.mute)} activeColor="var(--cv-mute)" aria-label={`${label} mute`}>
    MUTE
  </ParamToggle>
)

/** There for the strips that the console can solo. */
export const SoloKey = ({ strip, label, ...look }: StripKeyProps) => (
  <OptionalToggle {...look} param={paramKey(strip, P.solo)} activeColor="var(--cv-solo)" aria-label={`${label} solo`}>
    {useSoloText(strip)}
  </OptionalToggle>
)
