import type { ParamKey, ParamRange } from '../../../../shared/domain/params'
import { useConsoleStore } from '../../state/consoleStore'

/** The range that the console tells for a parameter, and until then the one given. */
export const useRange = (param: ParamKey, fallback: ParamRange): ParamRange =>
  useConsoleStore(({ descriptors }) => descriptors[param]?.range) ?? fallback
