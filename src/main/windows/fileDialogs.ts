import { readFile, writeFile } from 'node:fs/promises'
import { dialog } from 'electron'
import type { FileDialogs } from '../services/ProfileService'

const filters = [{ name: 'JSON', extensions: ['json'] }]

export const fileDialogs: FileDialogs = {
  async openJson(title) {
    const { filePaths } = await dialog.showOpenDialog({ title, properties: ['openFile'], filters })
    return filePaths[0] && readFile(filePaths[0], 'utf8')
  },

  async saveJson(title, defaultName, contents) {
    const { filePath } = await dialog.showSaveDialog({ title, defaultPath: defaultName, filters })
    if (!filePath) return undefined
    await writeFile(filePath, contents)
    return filePath
  },
}
