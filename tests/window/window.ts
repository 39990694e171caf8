import { type FakeApi, installFakeApi } from '../../src/renderer/src/services/testing/fakeApi'

declare global {
  /** The computer behind the window: tests push its events and read what the window asked of it. */
  var computer: FakeApi
}

globalThis.computer = installFakeApi()
Object.assign(globalThis, { corvane: globalThis.computer.api })
await import('../../src/renderer/src/main')
