import { readFile, rm } from 'node:fs/promises'
import { replaceFile } from '../persistence/replaceFile'
import { TaskChain } from '../services/TaskChain'

/** The system's secure storage of texts. */
export interface KeyCrypto {
  isEncryptionAvailable(): boolean
  encryptString(text: string): Buffer
  /** Fails on bytes that it can't decrypt. */
  decryptString(bytes: Buffer): string
}

/** The user's own key for the assistant. It lies on this computer encrypted, and leaves the main process only for the service. */
export class AiKeyStore {
  readonly #file: string
  readonly #crypto: KeyCrypto
  readonly #writes = new TaskChain()
  #key: string | undefined

  constructor(file: string, crypto: KeyCrypto) {
    this.#file = file
    this.#crypto = crypto
  }

  /** A file that can't be read, or was encrypted on another computer, counts as no key: the user enters it again. */
  async load(): Promise<void> {
    this.#key = await readFile(this.#file)
      .then((bytes) => this.#crypto.decryptString(bytes))
      .catch(() => undefined)
  }

  get(): string | undefined {
    return this.#key
  }

  set(key: string): Promise<void> {
    return this.#writes.run(async () => {
      if (!this.#crypto.isEncryptionAvailable()) throw new Error('This computer can’t store the key securely')
      await replaceFile(this.#file, this.#crypto.encryptString(key), { isPrivate: true })
      this.#key = key
    })
  }

  clear(): Promise<void> {
    return this.#writes.run(async () => {
      await rm(this.#file, { force: true })
      this.#key = undefined
    })
  }
}
