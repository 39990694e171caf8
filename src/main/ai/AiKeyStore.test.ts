import { chmod, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { AiKeyStore, type KeyCrypto } from './AiKeyStore'

let folder: string
let file: string
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'key-'))
  file = join(folder, 'claude-key.bin')
})
afterEach(() => rm(folder, { recursive: true }))

/** Turns the text around, and takes only what it has turned around itself. */
const crypto: KeyCrypto = {
  isEncryptionAvailable: async () => true,
  encryptString: async (text) => Buffer.from(`#${[...text].reverse().join('')}`),
  decryptString: async (bytes) => {
    if (!bytes.toString().startsWith('#')) throw new Error('Not mine')
    return [...bytes.toString().slice(1)].reverse().join('')
  },
}

test('a key is there after a restart, encrypted and for its owner alone, until it is removed', async () => {
  // What an earlier version and a crash have left, open to everybody.
  for (const left of [file, `${file}.tmp`]) {
    await writeFile(left, 'old')
    await chmod(left, 0o644)
  }
  await new AiKeyStore(file, crypto).set('my key')
  expect(await readFile(file, 'utf8')).toBe('#yek ym')
  expect(await readdir(folder)).toEqual(['claude-key.bin'])
  if (process.platform !== 'win32') expect((await stat(file)).mode & 0o777).toBe(0o600)

  const restarted = new AiKeyStore(file, crypto)
  expect(await restarted.get()).toBe('my key')
  await restarted.clear()
  await restarted.clear()
  expect(await restarted.get()).toBeUndefined()
  expect(await readdir(folder)).toEqual([])
})

test('a file of another computer counts as no key', async () => {
  await writeFile(file, 'encrypted elsewhere')
  const keys = new AiKeyStore(file, crypto)
  expect(await keys.get()).toBeUndefined()
})

test('a key that can’t be stored leaves the old one in use', async () => {
  let isAvailable = true
  const keys = new AiKeyStore(file, { ...crypto, isEncryptionAvailable: async () => isAvailable })
  await keys.set('old')
  isAvailable = false
  await expect(keys.set('new')).rejects.toThrow('This computer can’t store the key securely')
  expect(await keys.get()).toBe('old')
  expect(await readFile(file, 'utf8')).toBe('#dlo')
})
