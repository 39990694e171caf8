/*
 * Words a strip's solo text by the current value of `SOLO_MODE`.
 */
import type { StripId } from '../../../shared/domain/entities'
import { SOLO_MODE, soloText } from '../../../shared/domain/soloInPlace'
import { useParam } from './selectors'

export const useSoloText = (strip: StripId): string => soloText(strip, useParam(SOLO_MODE))
