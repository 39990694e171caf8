import type { AppInfo, UpdateStatus } from '../../shared/ipc/records'
import { ok } from '../../shared/ipc/results'
import type { Notices } from '../persistence/documentNotices'
import type { FileDialogs } from '../services/ProfileService'
import type { HandlersOf } from './handlers'

export interface AppDeps {
  appInfo: AppInfo
  notices?: Notices
  updates: {
    getStatus(): UpdateStatus
    onStatus(listener: (status: UpdateStatus) => void): void
    check(trigger: 'manual'): Promise<UpdateStatus>
  }
  fileDialogs: Pick<FileDialogs, 'saveJson'>
  /** Leads the engineer through an update; whether it ended in an action of theirs. */
  runUpdate(): Promise<boolean>
}

export const appHandlers = (deps: AppDeps): HandlersOf<'app'> => ({
  getInfo: () =>
    ok({ ...deps.appInfo, setAsideFiles: deps.notices?.setAsideFiles() ?? [], notices: deps.notices?.all() ?? [] }),
  onNotice: (emit) => deps.notices?.onNew(emit),
  onNoticeOver: (emit) => deps.notices?.onOver(emit),
  onSetAside: (emit) => deps.notices?.onSetAside(emit),
  exportFile: async (fileName, text) => ok((await deps.fileDialogs.saveJson('Export', fileName, text)) ?? null),
  getUpdateStatus: () => ok(deps.updates.getStatus()),
  checkForUpdate: async () => ok(await deps.updates.check('manual')),
  openUpdateDownload: async () => ok(await deps.runUpdate()),
  onUpdateStatus: (emit) => deps.updates.onStatus(emit),
})
