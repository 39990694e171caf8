/*
 * Builds a one-page layout document in which each channel gets the same five widgets, stacked in a
 * strip four columns wide. The result depends on nothing but the number of channels.
 */
import type { LayoutDocument, Widget } from '../../../src/shared/schemas/layout'

/** Five widgets for each channel: a fader with its meter, a mute, a solo, a name and a button. */
export function fullLayout(channels: number): LayoutDocument {
  const widgets = Array.from({ length: channels }, (_, at) => {
    const strip = `ch.${at + 1}` as const
    // Twenty strips fill the 80 columns, and the rest go 27 rows down: channel 21 starts at x 0, y
    // 27. There is room for 40, as a 41st would lie on the 21st.
    const place = (y: number, h: number) => ({ x: (at % 20) * 4, y: (at < 20 ? 0 : 27) + y, w: 4, h })
    const own = [
      { type: 'label', strip, text: '', rect: place(0, 2) },
      { type: 'soloButton', strip, rect: place(2, 2) },
      { type: 'button', label: 'EQ', action: { kind: 'toggleParam', key: `${strip}/eq.on` }, rect: place(4, 2) },
      {
        type: 'fader',
        binding: `${strip}/fader`,
        meterStrip: strip,
        orientation: 'vertical',
        showScale: true,
        showLabel: true,
        rect: place(6, 18),
      },
      { type: 'muteButton', strip, rect: place(24, 2) },
    ]
    return own.map((each, z) => ({ id: `${strip}-${z}`, z, locked: false, hidden: false, style: {}, ...each }))
  }).flat() as Widget[]
  const page = { id: 'page', name: 'Everything', columns: 80, rows: 54, widgets }
  return { schemaVersion: 1, id: 'bench', name: 'Bench', createdAt: 0, updatedAt: 0, pages: [page] }
}
