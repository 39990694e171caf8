import { execFile } from 'node:child_process'

export interface RunResult {
  code: number
  stdout: string
  stderr: string
}

/** Runs one of the system's programs. Never fails: what goes wrong is in the code. */
export type Run = (program: string, args: readonly string[]) => Promise<RunResult>

export const defaultRun: Run = (program, args) =>
  new Promise((resolve) => {
    execFile(program, args, { timeout: 120_000, maxBuffer: 4 * 2 ** 20 }, (error, stdout, stderr) => {
      const code = typeof error?.code === 'number' ? error.code : 1 // a missing program has a text here
      resolve({ code: error ? code : 0, stdout, stderr })
    })
  })
