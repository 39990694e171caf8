// @ts-check
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { app } from './app.mjs'
import { offered } from './offered.mjs'

/**
 * "other key" as after moving to another computer; "no keyring" as on a bare Linux, which encrypts all the same.
 * @typedef {'available' | 'unavailable' | 'other key' | 'no keyring'} StorageState
 */

const MARK = Buffer.from('shell1')

/** Encrypts with a random key of this computer, kept in the user's data for this user alone. */
class SafeStorage extends offered('safeStorage') {
  /** @type {StorageState} */
  #state = 'available'
  #otherKey = randomBytes(32)

  /** @param {StorageState} state for tests */
  pretend(state) {
    this.#state = state
  }

  async isAsyncEncryptionAvailable() {
    return app.isReady() && this.#state !== 'unavailable'
  }

  getSelectedStorageBackend() {
    return this.#state === 'no keyring' ? 'basic_text' : 'gnome_libsecret'
  }

  /** @param {string} text */
  async encryptStringAsync(text) {
    const iv = randomBytes(12)
    const cipher = createCipheriv('aes-256-gcm', await this.#key(), iv)
    const secret = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([MARK, iv, cipher.getAuthTag(), secret])
  }

  /** @param {Buffer} encrypted */
  async decryptStringAsync(encrypted) {
    const bytes = Buffer.from(encrypted)
    const key = await this.#key()
    if (!bytes.subarray(0, 6).equals(MARK)) throw new Error('Error while decrypting the ciphertext provided.')
    const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(6, 18)).setAuthTag(bytes.subarray(18, 34))
    const result = Buffer.concat([decipher.update(bytes.subarray(34)), decipher.final()]).toString('utf8')
    return { result, shouldReEncrypt: false }
  }

  async #key() {
    if (!(await this.isAsyncEncryptionAvailable())) throw new Error('Encryption is not available.')
    if (this.#state === 'other key') return this.#otherKey
    const file = join(app.getPath('userData'), 'safe-storage.key')
    try {
      writeFileSync(file, randomBytes(32), { flag: 'wx', mode: 0o600 })
    } catch (error) {
      if (/** @type {NodeJS.ErrnoException} */ (error).code !== 'EEXIST') throw error
    }
    return readFileSync(file)
  }
}

export const safeStorage = new SafeStorage()
