/*
 * Tries out dragging with a button as the source and a box as the target, and writes what happened
 * into the box, where a test can read it in order.
 */
import { useState } from 'react'
import { useDragSource, useDropTarget } from '../../../src/renderer/src/features/designer/dragAndDrop'

function Palette() {
  const [said, setSaid] = useState<string[]>([])
  // Adds to the latest list rather than the one of this render, so two events before a render are
  // both kept.
  const say = (what: string) => setSaid((before) => [...before, what])
  const { ref, dragging } = useDragSource('widget', { name: 'Meter' })
  const target = useDropTarget<{ name: string }>('widget', {
    onLeave: () => say('left'),
    onDrop: ({ name }, { clientX }) => say(`${name} dropped at ${clientX}`),
  })
  return (
    <div style={{ display: 'flex', gap: 40 }}>
      <button ref={ref} type="button" style={{ opacity: dragging ? 0.4 : 1 }} onClick={() => say('clicked')}>
        Meter
      </button>
      <div ref={target} data-testid="page" style={{ width: 400, height: 200, border: '1px dashed' }}>
        {said.join(', ')}
      </div>
    </div>
  )
}

export const stories = { Palette }
