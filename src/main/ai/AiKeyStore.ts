import { readFile, rm } from 'node:fs/promises'
import { replaceFile } from '../persistence/replaceFile'
import { TaskChain } from '../services/TaskChain'

/** The system's secure storage of texts. */
export interface KeyCrypto {
  isEncryptionAvailable(): Promise<boolean>
  encryptString(text: string): Promise<Buffer>
  /** Fails on bytes that it can't decrypt. */
  decryptString(bytes: Buffer): Promise<string>
}

/** The user's own key for the assistant. It lies on this computer encrypted, and leaves the main process only for the service. */
export class AiKeyStore {
  readonly #file: string
  readonly #crypto: KeyCrypto
  readonly #writes = new TaskChain()
  /** Absent until somebody asks for it. */
  #key: Promise<string | undefined> | undefined

  constructor(file: string, crypto: KeyCrypto) {
    this.#file = file
    this.#crypto = crypto
  }

  /**
   * The first call reads it: a Mac may ask its user whether Corvane may see the key, which must not hold up a start.
   * A file that can't be read, or was encrypted on another computer, counts as no key: the user enters it again.
   */
  get(): Promise<string | undefined> {
    this.#key ??= readFile(this.#file)
      .then((bytes) => this.#crypto.decryptString(bytes))
      .catch(() => undefined)
    return this.#key
  }

  set(key: string): Promise<void> {
    return this.#writes.run(async () => {
      if (!(await this.#crypto.isEncryptionAvailable())) throw new Error('This computer can’t store the key securely')
      await replaceFile(this.#file, await this.#crypto.encryptString(key), { isPrivate: true })
      this.#key = Promise.resolve(key)
    })
  }

  clear(): Promise<void> {
    return this.#writes.run(async () => {
      await rm(this.#file, { force: true })
      this.#key = Promise.resolve(undefined)
    })
  }
}
