/*
 * Runs claimFolders twice on a temporary folder, with a plain object in the place of Electron's
 * app, and compares the browser's files in the old place and the new one after each start.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { claimFolders } from './claimFolders'

test('what the browser kept among the documents comes along once, and stays there for an earlier release', () => {
  const appData = mkdtempSync(join(tmpdir(), 'corvane-folders-'))
  onTestFinished(() => rmSync(appData, { recursive: true }))
  const paths: Record<string, string> = { appData, logs: join(appData, 'logs') }
  // Counts on CORVANE_USER_DATA being unset: with it, the documents would lie somewhere else than
  // in the folder prepared below.
  const start = () =>
    claimFolders({
      getName: () => 'Corvane',
      getPath: (name) => paths[name] ?? '',
      setPath: (name, path) => {
        paths[name] = path
      },
      requestSingleInstanceLock: () => true,
    })
  const documents = join(appData, 'Corvane')
  // One plain file and one file deep inside a folder, since the copying has to manage both.
  const kept = ['Local State', 'Local Storage/leveldb/000005.ldb']
  const texts = (folder = '') => kept.map((name) => readFileSync(join(folder, name), 'utf8'))
  mkdirSync(join(documents, 'Local Storage/leveldb'), { recursive: true })
  for (const name of kept) writeFileSync(join(documents, name), 'old')

  start()
  // Were both the same folder, the two checks that follow would read the same files and prove
  // nothing.
  expect(paths.sessionData).not.toBe(documents)
  expect(texts(paths.sessionData)).toEqual(['old', 'old'])
  expect(texts(documents)).toEqual(['old', 'old'])

  writeFileSync(join(paths.sessionData ?? '', 'Local State'), 'new')
  start()
  // The second start must leave 'new' alone: a name that is already there isn't copied again.
  expect(texts(paths.sessionData)).toEqual(['new', 'old'])
})
