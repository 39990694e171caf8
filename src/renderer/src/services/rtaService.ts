import type { StripId } from '../../../shared/domain/entities'
import { stripIndex76 } from '../../../shared/fx/host'
import { RTA_KEYS } from '../state/rtaSelectors'
import { consoleService } from './consoleService'

export const rtaService = {
  /** Points the console's analyser at a strip. False for one that it can't listen to, such as a DCA. */
  async setSource(strip: StripId): Promise<boolean> {
    const number = stripIndex76(strip)
    return number !== undefined && (await consoleService.set(RTA_KEYS.source, number))
  },
}
