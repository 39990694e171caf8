export const KEY_COLORS = {
  blank: '#000000',
  idle: '#263238',
  mute: '#c62828',
  solo: '#f9a825',
  on: '#2e7d32',
  tap: '#ffb300',
  muteGroupIdle: '#4a2c5e',
  tapIdle: '#4e342e',
  go: '#1e8e3e',
  page: '#37474f',
  refused: '#ff6d00',
  away: '#161616',
  awayInk: '#7a7a7a',
} as const

const HEX_COLOR = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})$/i

/** Red, green and blue, each 0 to 255; nothing for a text that isn't "#rrggbb". */
export function rgbOf(color: string): [red: number, green: number, blue: number] | undefined {
  const [, ...channels] = HEX_COLOR.exec(color) ?? []
  const [red, green, blue] = channels.map((channel) => Number.parseInt(channel, 16))
  return red === undefined || green === undefined || blue === undefined ? undefined : [red, green, blue]
}

/** What a key shows while its strip isn't muted or soloed: dark enough for the state itself to stand out. */
export function dim(color: string, factor = 0.45): string {
  const channels = rgbOf(color)
  if (!channels) return color
  return `#${channels.map((channel) => hex(Math.round(channel * factor))).join('')}`
}

/** White, or black where the background is too bright for white to be read. */
export function inkOn(background: string): '#ffffff' | '#000000' {
  const [red, green, blue] = rgbOf(background) ?? [0, 0, 0]
  return 0.299 * red + 0.587 * green + 0.114 * blue > 150 ? '#000000' : '#ffffff'
}

const hex = (channel: number) => channel.toString(16).padStart(2, '0')
