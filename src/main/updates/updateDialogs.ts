/*
 * Turns the state of the update service into questions for the engineer, and the answers into a
 * download, a restart, a revealed file or an opened web page. A check at launch or from the menu
 * leads to the offer, and accepting it starts the update flow, which can also be started directly.
 * The flow either opens the download page or downloads and prepares the update, and then offers a
 * restart or, if that failed, another way. One busy flag, shared by all these entrances, keeps two
 * flows from overlapping.
 */
import { UPDATE_HOST } from '../../shared/buildConstants'
import type { UpdateStatus } from '../../shared/ipc/records'
import type { UpdateService } from './UpdateService'

/** The first button is the default, the last one cancels. */
export interface UpdateBox {
  type: 'info' | 'warning'
  title: string
  message: string
  detail: string
  buttons: string[]
}

interface UpdateDialogsDeps {
  updates: Pick<
    UpdateService,
    'canInstall' | 'check' | 'downloadAndPrepare' | 'getStatus' | 'openDownload' | 'requestRelaunch'
  >
  /** Whether the engineer pressed the first button. */
  ask(box: UpdateBox): Promise<boolean>
  revealFile(path: string): void
  quit(): void
}

/** Leads the engineer through an update. */
export function createUpdateDialogs({ updates, ask, revealFile, quit }: UpdateDialogsDeps) {
  let isBusy = false

  /** Takes the update as far as the engineer wants. One at a time: who asks meanwhile gets false at once. */
  async function runUpdateFlow(): Promise<boolean> {
    if (isBusy) return false
    // Nothing is awaited between the test and this line, so two callers cannot both get through.
    isBusy = true
    try {
      // The await matters in these returns: without it the finally block would clear the flag
      // while a page or box is still open.
      if (!installsItself(updates.getStatus())) return await updates.openDownload()
      const status = await updates.downloadAndPrepare()
      if (status.state === 'ready') return await offerRestart(status)
      // A status that is neither ready nor has an installError ends the flow with false and
      // without a box.
      return status.installError !== undefined && (await offerOtherWay(status))
    } finally {
      // Runs after a failure too, so an update that threw can be tried again.
      isBusy = false
    }
  }

  /** A release may have no installer for this computer. Its page still says more. */
  const installsItself = ({ url }: UpdateStatus) => updates.canInstall() && url !== undefined

  async function offerRestart({ latest = '' }: UpdateStatus): Promise<boolean> {
    const restart = await ask({
      type: 'info',
      title: 'Update ready',
      message: `Corvane ${latest} is ready to install.`,
      detail: paragraphs(
        'Restart and Install closes Corvane, installs the update and opens it again (about half a minute). The console keeps running throughout: only this app restarts, and it reconnects when it opens.',
        'Install When I Quit leaves everything as it is and installs the next time you quit Corvane.',
      ),
      buttons: ['Restart and Install', 'Install When I Quit'],
    })
    if (!restart) return false
    // The wish to reopen has to be noted before quitting starts, since the installation is picked
    // up on the way out. Declining calls nothing here, and the prepared update stays with the
    // service.
    updates.requestRelaunch()
    quit()
    return true
  }

  // The path tells the two failures apart. Without one there is no file, so the web page is
  // offered; with one the download worked but could not be installed, so the file is shown for
  // installing by hand.
  async function offerOtherWay({ latest, installError = '', downloadedPath }: UpdateStatus): Promise<boolean> {
    if (downloadedPath === undefined) {
      const openPage = await ask({
        type: 'warning',
        title: 'Download failed',
        message: `Could not download Corvane ${latest ?? ''}.`,
        detail: paragraphs(installError, `You can download it from ${UPDATE_HOST} instead.`),
        buttons: ['Open download page', 'Later'],
      })
      return openPage && updates.openDownload()
    }
    const show = await ask({
      type: 'warning',
      title: 'Update downloaded',
      message: `Corvane can't install ${latest ?? 'the update'} by itself.`,
      detail: paragraphs(
        installError,
        'Quit Corvane, then open the downloaded installer and drag the app into Applications.',
      ),
      buttons: ['Show in Finder', 'Later'],
    })
    if (show) revealFile(downloadedPath)
    return show
  }

  async function offerUpdate(status: UpdateStatus): Promise<void> {
    const { current, latest = '' } = status
    // Uses the same test as runUpdateFlow, so that the button promises what the flow will do. The
    // flow asks the service for its status again instead of taking this one.
    const [question, button] = installsItself(status)
      ? [
          'Download and install it now? It downloads in the background; you choose when to restart.',
          'Download and Install',
        ]
      : [`Download it from ${UPDATE_HOST} now? The installer opens in your browser.`, 'Download']
    const wanted = await ask({
      type: 'info',
      title: 'Update available',
      message: `Corvane ${latest} is available`,
      detail: `You are running ${current}. ${question}`,
      buttons: [button, 'Later'],
    })
    if (wanted) await runUpdateFlow()
  }

  /** After the check at launch: silent unless there is something new. */
  async function showLaunchUpdateDialog(status: UpdateStatus): Promise<void> {
    if (status.state === 'available') await offerUpdate(status)
  }

  /** Says what it found in any case, since the engineer asked. */
  async function checkForUpdatesManually(): Promise<void> {
    const status = await updates.check('manual')
    // When the service names no latest version, the running one is shown in its place.
    const { state, current, latest = current, error = 'unknown' } = status
    const title = 'Check for Updates'
    const buttons = ['OK']
    switch (state) {
      case 'available':
        return offerUpdate(status)
      case 'downloading':
      case 'ready':
        // The engineer has no need to be asked again about an update under way. If a flow from
        // here is still busy, this returns at once without a box; otherwise it goes on to the
        // restart offer or the failure box.
        await runUpdateFlow()
        return
      case 'error': {
        const message = 'Could not reach the update server.'
        const detail = paragraphs(`Running ${current}.`, `Reason: ${error}`)
        await ask({ type: 'warning', title, message, detail, buttons })
        return
      }
      // Takes every state without a case of its own, "current" among them.
      default: {
        const detail = `Running ${current}. Latest available: ${latest}.`
        await ask({ type: 'info', title, message: 'You are up to date.', detail, buttons })
      }
    }
  }

  return { runUpdateFlow, showLaunchUpdateDialog, checkForUpdatesManually }
}

/**
 * Puts a blank line between the texts: "Running 0.4.0." and "Reason: offline" become two
 * paragraphs.
 */
const paragraphs = (...texts: string[]) => texts.join('\n\n')
