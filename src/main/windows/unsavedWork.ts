import { app, type BrowserWindow, dialog } from 'electron'
import { WORK_KINDS, type WorkKind } from '../../shared/ipc/records'
import { runsInBackground } from './outOfSight'

const DISCARD = 0

const LAYOUT = {
  message: 'You have unsaved layout changes.',
  detail: 'Closing now discards the changes made in the layout designer.',
}
const OTHER_WORK = {
  message: 'You have unsaved changes.',
  detail: 'Closing now discards what you have entered.',
}

/** The pages whose work is kept for the next start. */
const PAGES: Record<WorkKind, string> = { layout: '#/designer', patchList: '#/scenes?tab=patch' }

/**
 * A page refuses to let go of unsaved work, such as a layout. That stands until somebody has answered, so that faders,
 * meters and tablets go on meanwhile; then the window goes after all, if that is the answer.
 */
export function askAboutUnsavedWork(window: BrowserWindow, onDiscarded: (kind: WorkKind) => void): void {
  const reload = () => window.webContents.reload()
  /** What the page holds up. Only a reload doesn't announce itself. */
  let leave = reload
  let isAsking = false
  let mayDiscard = false
  const kindAtWork = () => WORK_KINDS.find((kind) => window.webContents.getURL().includes(PAGES[kind]))

  const quits = () => {
    leave = () => app.quit()
  }
  app.on('before-quit', quits)
  window.once('closed', () => app.removeListener('before-quit', quits))
  window.on('close', () => {
    if (leave === reload) leave = () => window.close()
  })

  window.webContents.on('will-prevent-unload', (event) => {
    const goOn = leave
    leave = reload
    if (mayDiscard || runsInBackground()) {
      event.preventDefault() // prevents the page's refusal
      const kind = kindAtWork()
      // Not before: the page may still be about to keep its last edit.
      if (kind) window.once('closed', () => onDiscarded(kind))
    } else if (!isAsking) void ask(goOn)
    mayDiscard = false
  })

  async function ask(goOn: () => void) {
    isAsking = true
    const { response } = await dialog.showMessageBox(window, {
      type: 'warning',
      ...(kindAtWork() === 'layout' ? LAYOUT : OTHER_WORK),
      buttons: ['Discard changes and close', 'Keep editing'],
      defaultId: 1,
      cancelId: 1,
      noLink: true,
    })
    isAsking = false
    if (response !== DISCARD || window.isDestroyed()) return
    mayDiscard = true
    goOn()
  }
}
