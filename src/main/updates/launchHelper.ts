import { spawn } from 'node:child_process'
import { openSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import installScript from './installUpdate.sh?raw'
import type { StagedUpdate } from './prepareUpdate'

interface HelperOptions {
  /** Opens the application again afterwards. */
  relaunch: boolean
  logDir: string
  /** The process that has to end first. */
  pid?: number
}

/** Starts the script that installs a staged update after this process has ended. Whether it runs. */
export function launchHelper(
  { appPath, staged }: StagedUpdate,
  { relaunch, logDir, pid = process.pid }: HelperOptions,
): boolean {
  const script = join(logDir, `qova-update-${Date.now()}.sh`)
  writeFileSync(script, installScript, { mode: 0o755 })
  const output = openLog(join(logDir, 'qova-update.log'))
  const helper = spawn('/bin/bash', [script], {
    detached: true,
    stdio: ['ignore', output, output],
    env: {
      ...process.env,
      QOVA_UPD_PID: String(pid),
      QOVA_UPD_APP: appPath,
      QOVA_UPD_STAGED: staged,
      QOVA_UPD_RELAUNCH: relaunch ? '1' : '0',
    },
  })
  helper.unref()
  return helper.pid !== undefined
}

/** An update is worth more than its log. */
function openLog(file: string): number | 'ignore' {
  try {
    return openSync(file, 'a')
  } catch {
    return 'ignore'
  }
}
