import { useConnectionStore } from '../../state/connectionStore'
import { useConsoleStore } from '../../state/consoleStore'
import { useSessionStore } from '../../state/sessionStore'
import { hasLeft, type RunKind } from './liveRuns'
import { oscillatorService } from './oscillatorService'
import { record, useOscillatorStore } from './oscillatorStore'

/** Longer than a dead link goes unnoticed: what seemed not to arrive may be there once the console is back. */
const LEFT_AFTER_MS = 5000

function onceLeft(kind: RunKind, end: () => void): void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const look = () => {
    if (hasLeft(kind)) timer ??= setTimeout(tryToEnd, LEFT_AFTER_MS)
    else {
      clearTimeout(timer)
      timer = undefined
    }
  }
  const tryToEnd = () => {
    timer = undefined // whoever is signed in may lack the right to the carrier: the next one may have it
    end()
  }
  for (const store of [useConsoleStore, useConnectionStore, useOscillatorStore, useSessionStore]) store.subscribe(look)
}
onceLeft('run', () => void oscillatorService.endLeft())
onceLeft('outputRun', () => void record({ outputRun: undefined }))
