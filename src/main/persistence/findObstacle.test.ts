/*
 * Checks that a trial file which can't be deleted doesn't count against the folder, since writing
 * it has worked.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { findObstacle } from './findObstacle'

vi.mock('node:fs', { spy: true })

test('a folder can be written to although a virus scanner still reads the file that was tried', () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  // Fails a single time, for the trial file; the cleanup after the test deletes for real.
  vi.mocked(rmSync).mockImplementationOnce(() => {
    throw Object.assign(new Error('busy'), { code: 'EBUSY' })
  })
  expect(findObstacle(folder)).toBeUndefined()
})
