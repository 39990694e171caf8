import { Profiler, type ReactNode } from 'react'
import { ParamFader } from '../../src/renderer/src/components/bound/ParamFader'
import { ParamKnob } from '../../src/renderer/src/components/bound/ParamKnob'
import { ParamToggle } from '../../src/renderer/src/components/bound/ParamToggle'
import { useStripIds } from '../../src/renderer/src/state/selectors'
import type { ParamKey } from '../../src/shared/domain/params'

declare global {
  /** How often each control was drawn, by its parameter. */
  var drawn: Record<ParamKey, number>
}
globalThis.drawn = {}

/** All inputs of the console at once: no page of the application shows more of its values. */
export default function MixerPage() {
  const strips = [...useStripIds('ch'), ...useStripIds('aux')]
  return (
    <div style={{ display: 'flex' }}>
      {strips.map((strip) => (
        <div key={strip}>
          <Counted param={`${strip}/pan`}>
            <ParamKnob param={`${strip}/pan`} label="Pan" size={32} bipolar />
          </Counted>
          <Counted param={`${strip}/solo`}>
            <ParamToggle param={`${strip}/solo`} activeColor="var(--cv-solo)">
              SOLO
            </ParamToggle>
          </Counted>
          <Counted param={`${strip}/mute`}>
            <ParamToggle param={`${strip}/mute`} activeColor="var(--cv-mute)">
              MUTE
            </ParamToggle>
          </Counted>
          <Counted param={`${strip}/fader`}>
            <ParamFader param={`${strip}/fader`} aria-label={`${strip} fader`} />
          </Counted>
        </div>
      ))}
    </div>
  )
}

const Counted = ({ param, children }: { param: ParamKey; children: ReactNode }) => (
  <Profiler id={param} onRender={count}>
    {children}
  </Profiler>
)

const count = (param: string) => {
  drawn[param as ParamKey] = (drawn[param as ParamKey] ?? 0) + 1
}
