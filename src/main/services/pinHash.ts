import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'

const KEY_BYTES = 32

/** "scrypt$<salt>$<key>", both in hexadecimal digits. */
export async function hashPin(pin: string): Promise<string> {
  const salt = randomBytes(16)
  const key = await deriveKey(pin, salt, KEY_BYTES)
  return `scrypt$${salt.toString('hex')}$${key.toString('hex')}`
}

export async function verifyPin(pin: string, stored: string): Promise<boolean> {
  if (!isPinHash(stored)) return false
  const [, salt = '', key = ''] = stored.split('$')
  const expected = Buffer.from(key, 'hex')
  return timingSafeEqual(await deriveKey(pin, Buffer.from(salt, 'hex'), expected.length), expected)
}

/** No PIN fits anything else. Half a byte would decode to nothing, and a key of no bytes would fit every PIN. */
export const isPinHash = (stored: string): boolean => /^scrypt(?:\$(?:[0-9a-fA-F]{2})+){2}$/.test(stored)

function deriveKey(pin: string, salt: Buffer, bytes: number): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    scrypt(pin, salt, bytes, { N: 16_384, r: 8, p: 1 }, (error, key) => (error ? reject(error) : resolve(key)))
  })
}
