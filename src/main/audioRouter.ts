/*
 * Builds the audio router's service around a helper program that runs as a process of its own;
 * where no helper is found, the service is built with an undefined path.
 */
import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { app, systemPreferences } from 'electron'
import type { CategoryLogger } from './logging/Logger'
import type { JsonFileStore } from './persistence/JsonFileStore'
import { AudioRouterService } from './services/AudioRouterService'

export const createAudioRouter = (store: JsonFileStore, folder: string, log: CategoryLogger): AudioRouterService =>
  new AudioRouterService({
    helperPath: findHelper(),
    spawn: (path) => spawn(path),
    store,
    file: join(folder, 'audio-router.json'),
    log,
    // Goes from left to right and stops at the first true: the system's question comes up only on
    // a Mac that hasn't granted the microphone yet.
    askAudioAccess: async () =>
      process.platform !== 'darwin' ||
      systemPreferences.getMediaAccessStatus('microphone') === 'granted' ||
      systemPreferences.askForMediaAccess('microphone'),
  })

/** The program that moves the audio. Only a Mac has one. */
function findHelper(): string | undefined {
  if (process.platform !== 'darwin') return undefined
  // A packaged app carries the helper among its resources; a development run takes it from the
  // native build's folder.
  const folder = app.isPackaged
    ? join(process.resourcesPath, 'audio-router')
    : join(app.getAppPath(), 'native/audio-router/build')
  const helper = join(folder, 'qova-audio-router')
  return existsSync(helper) ? helper : undefined
}
