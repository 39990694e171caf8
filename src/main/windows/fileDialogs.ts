import { readFile, stat, writeFile } from 'node:fs/promises'
import { dialog } from 'electron'
import type { FileDialogs } from '../services/ProfileService'

const filters = [{ name: 'JSON', extensions: ['json'] }]

export const fileDialogs: FileDialogs = {
  async openJson(title, maxBytes) {
    const { filePaths } = await dialog.showOpenDialog({ title, properties: ['openFile'], filters })
    const [path] = filePaths
    if (!path) return undefined
    const { size } = await stat(path)
    if (size > maxBytes)
      throw new Error(`The file is ${megabytes(size)} MB; those larger than ${megabytes(maxBytes)} MB aren’t read.`)
    return readFile(path, 'utf8')
  },

  async saveJson(title, defaultName, contents) {
    const { filePath } = await dialog.showSaveDialog({ title, defaultPath: defaultName, filters })
    if (!filePath) return undefined
    await writeFile(filePath, contents)
    return filePath
  },
}

const megabytes = (bytes: number): number => Math.round(bytes / 1024 / 1024)
