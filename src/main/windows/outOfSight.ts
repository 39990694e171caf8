import type { App, Dialog, Session } from 'electron'
import type { LogData } from '../../shared/domain/logs'

/** Notes what would have appeared on the screen. */
export type Note = (message: string, context: LogData) => void

/**
 * Whether the application runs unattended: no window, no Dock icon, no dialog. Only with a data directory of its own,
 * so that a stray setting never hides the copy that somebody works with.
 */
export const runsInBackground = (): boolean =>
  process.env.CORVANE_BACKGROUND === '1' && Boolean(process.env.CORVANE_USER_DATA)

interface BoxOptions {
  message: string
  cancelId?: number
  defaultId?: number
}

/** The most cautious answer, which a box that nobody sees is taken to give. */
const quietAnswer = ({ cancelId, defaultId }: Omit<BoxOptions, 'message'>): number => cancelId ?? defaultId ?? 0

/** Answers every native dialog from now on without showing it. */
export function quietNativeDialogs(dialog: Dialog, note: Note): void {
  const answerBox = (...args: unknown[]) => {
    const options = args.find(isBoxOptions) ?? { message: '' } // a parent window may come first
    const answer = quietAnswer(options)
    note('Dialog not shown (running out of sight)', { message: options.message, answer })
    return answer
  }
  const noteFileDialog = () => note('File dialog not shown (running out of sight)', {})

  Object.assign(dialog, {
    showMessageBox: async (...args: unknown[]) => ({ response: answerBox(...args), checkboxChecked: false }),
    showMessageBoxSync: answerBox,
    showOpenDialog: async () => {
      noteFileDialog()
      return { canceled: true, filePaths: [] }
    },
    showSaveDialog: async () => {
      noteFileDialog()
      return { canceled: true, filePath: '' }
    },
    showErrorBox: (title: string, content: string) =>
      note('Error box not shown (running out of sight)', { title, content }),
  })
}

const isBoxOptions = (value: unknown): value is BoxOptions =>
  typeof value === 'object' && value !== null && 'message' in value

/** A page's download would ask where to save the file. */
export function refuseDownloads(session: Session, note: Note): void {
  session.on('will-download', (event, item) => {
    event.preventDefault()
    note('File dialog not shown (running out of sight)', { file: item.getFilename() })
  })
}

let shownCount = 0

const shownWhileHidden = (): number => shownCount

/** Counts the windows that appear all the same; a driver outside reads the count as `corvaneShownWhileHidden()`. */
export function watchForShownWindows(app: App, note: Note): void {
  Object.assign(globalThis, { corvaneShownWhileHidden: shownWhileHidden })
  app.on('browser-window-created', (_event, window) => {
    window.on('show', () => {
      shownCount += 1
      note('A window was shown although the app runs out of sight', { title: window.getTitle() })
    })
  })
}
