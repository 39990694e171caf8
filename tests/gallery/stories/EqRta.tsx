/*
 * Shows what useEqRta reports for the strip that was opened last, as the text and pressed state of
 * one button. The desk values and the meter layout are set when the module loads, before a story
 * renders.
 */
import { useState } from 'react'
import { useEqRta } from '../../../src/renderer/src/components/eq/useEqRta'
import { meterStore } from '../../../src/renderer/src/state/meterStore'
import type { StripId } from '../../../src/shared/domain/entities'
import { onDesk } from '../inside'

onDesk({ 'sys/rta.source': 0, 'sys/rta.sourceActive': 3 }, { 'sys/rta.source': undefined })
meterStore.getState().setLayout({ version: 1, slots: [], rtaBands: 120 }, true)

/** What the EQ of a strip does with the console's one analyser. */
export const stories = {
  Borrowed() {
    // Going from CH 5 to BUS 2 keeps the same Eq mounted, since it has no key, so the hook sees
    // its strip change. Close unmounts it.
    const [strip, open] = useState<StripId>()
    return (
      <>
        <button type="button" onClick={() => open('ch.5')}>
          EQ of CH 5
        </button>
        <button type="button" onClick={() => open('bus.2')}>
          EQ of BUS 2
        </button>
        <button type="button" onClick={() => open(undefined)}>
          Close
        </button>
        {strip && <Eq strip={strip} />}
      </>
    )
  },
}

function Eq({ strip }: { strip: StripId }) {
  // In the text `showing` wins over `moveFailed`; with neither, the button says that it waits.
  const { on, showing, moveFailed, sourceLabel, toggle } = useEqRta(strip)
  return (
    <button type="button" aria-pressed={on} onClick={toggle}>
      RTA {showing ? 'shows' : moveFailed ? 'did not move from' : 'waits for'} {sourceLabel}
    </button>
  )
}
