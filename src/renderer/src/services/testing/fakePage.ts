import { vi } from 'vitest'

export interface FakePage {
  window: EventTarget
  document: EventTarget & { visibilityState: string }
}

/** What a browser gives a page, for tests without one: its events, and clock and frames that the test moves. */
export function openFakePage(): FakePage {
  const page = {
    window: new EventTarget(),
    document: Object.assign(new EventTarget(), { visibilityState: 'visible', querySelector: () => null }),
  }
  vi.stubGlobal('window', page.window)
  vi.stubGlobal('document', page.document)
  vi.stubGlobal('requestAnimationFrame', (draw: (now: number) => void) => setTimeout(() => draw(performance.now()), 16))
  vi.stubGlobal('cancelAnimationFrame', (frame: ReturnType<typeof setTimeout>) => clearTimeout(frame))
  vi.useFakeTimers()
  return page
}

export function closeFakePage(): void {
  vi.useRealTimers()
  vi.unstubAllGlobals()
}
