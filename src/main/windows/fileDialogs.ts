import { access, readFile, stat, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { dialog } from 'electron'
import { replaceFile } from '../persistence/replaceFile'
import type { FileDialogs } from '../services/ProfileService'

const filters = [{ name: 'JSON', extensions: ['json'] }]

export const fileDialogs: FileDialogs = {
  async openJson(title, maxBytes) {
    const { filePaths } = await dialog.showOpenDialog({ title, properties: ['openFile'], filters })
    const [path] = filePaths
    if (!path) return undefined
    const { size } = await stat(path).catch(tellUnread)
    if (size > maxBytes)
      throw new Error(`The file is ${megabytes(size)} MB; those larger than ${megabytes(maxBytes)} MB aren’t read.`)
    return readFile(path, 'utf8').catch(tellUnread)
  },

  async saveJson(title, defaultName, contents) {
    const { filePath } = await dialog.showSaveDialog({ title, defaultPath: defaultName, filters })
    if (!filePath) return undefined
    // Made anew, the folder of a stick that has been pulled out would be on this computer's own disk.
    await access(dirname(filePath))
    // On a full disk the last export must not be lost to this one.
    await replaceFile(filePath, contents).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== 'EACCES' && error.code !== 'EPERM') throw error
      return writeFile(filePath, contents) // the folder takes no second file beside the chosen one
    })
    return filePath
  },
}

/** The system's own codes would be told as if something had not been saved. */
function tellUnread(cause: unknown): never {
  throw new Error('The file could not be read. It may have been moved or deleted.', { cause })
}

const megabytes = (bytes: number): number => Math.round(bytes / 1024 / 1024)
