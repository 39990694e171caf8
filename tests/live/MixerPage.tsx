import { Profiler, type ReactNode } from 'react'
import { ParamFader } from '../../src/renderer/src/components/ParamFader'
import { ParamKnob } from '../../src/renderer/src/components/ParamKnob'
import { ParamToggle } from '../../src/renderer/src/components/ParamToggle'
import { useStripIds } from '../../src/renderer/src/state/selectors'
import type { ParamKey } from '../../src/shared/domain/params'

declare global {
  /** How often each control was drawn, by its parameter. */
  var drawn: Record<ParamKey, number>
}
globalThis.drawn = {}

const SENDS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const

/** Every channel at once, with more controls than any page of the application shows. */
export default function MixerPage() {
  return (
    <div style={{ display: 'flex', gap: 4 }}>
      {useStripIds('ch').map((strip) => (
        <div key={strip}>
          <Control param={`${strip}/fader`}>
            <ParamFader param={`${strip}/fader`} aria-label={`${strip} fader`} />
          </Control>
          <Control param={`${strip}/mute`}>
            <ParamToggle param={`${strip}/mute`} activeColor="red" size="small" aria-label={`${strip} mute`}>
              M
            </ParamToggle>
          </Control>
          <Control param={`${strip}/pan`}>
            <ParamKnob param={`${strip}/pan`} label="Pan" size={24} />
          </Control>
          {SENDS.map((bus) => (
            <Control key={bus} param={`${strip}/send.bus.${bus}.level`}>
              <ParamKnob param={`${strip}/send.bus.${bus}.level`} label={`${bus}`} size={24} />
            </Control>
          ))}
        </div>
      ))}
    </div>
  )
}

const Control = ({ param, children }: { param: ParamKey; children: ReactNode }) => (
  <Profiler id={param} onRender={countDrawn}>
    {children}
  </Profiler>
)

const countDrawn = (param: string) => {
  drawn[param as ParamKey] = (drawn[param as ParamKey] ?? 0) + 1
}
