/** The system's secure storage of texts. */
export interface KeyCrypto {
  isEncryptionAvailable(): boolean
  encryptString(text: string): Buffer
  decryptString(bytes: Buffer): string
}

/** This version has no assistant, and so keeps no key for it. */
export class AiKeyStore {
  constructor(_file: string, _crypto: KeyCrypto) {}

  async load(): Promise<void> {}

  get(): string | undefined {
    return undefined
  }

  async set(_key: string): Promise<void> {
    throw new Error('This version of Corvane keeps no key.')
  }

  async clear(): Promise<void> {}
}
