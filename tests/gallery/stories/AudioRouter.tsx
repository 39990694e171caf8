/*
 * Shows the audio router's settings in four situations, each driven by a small model of the
 * helper. `useRouter` keeps one state per story and answers the section's calls from it; changes
 * are also emitted as events, so the section hears of them as well as getting a reply. The answers
 * belong to the one fake computer of the page, so open one story at a time when its buttons
 * matter.
 */
import { useEffect, useState } from 'react'
import { AudioRouterSection } from '../../../src/renderer/src/features/settings/audio/AudioRouterSection'
import { type AudioRouterState, DEFAULT_ROUTER_SETTINGS } from '../../../src/shared/domain/audioRouter'
import { ok } from '../../../src/shared/ipc/results'
import { inside } from '../inside'

const SCARLETT = { uid: 'usb-1', name: 'Scarlett 18i20 USB', inputs: 20, outputs: 20, rate: 44_100 }
const MADI = { uid: 'usb-2', name: 'MADIface USB', inputs: 64, outputs: 64, rate: 44_100 }

/** Plays a Mac with a helper that does at once what it is told. */
function useRouter(first: Partial<AudioRouterState>) {
  // The initializer of `useState` serves to run this once, during the first render. That is before
  // `AudioRouterSection` renders, so its first request meets these answers; an effect here would
  // run after the section's own effects.
  useState(() => {
    let state: AudioRouterState = {
      available: true,
      status: 'stopped',
      settings: DEFAULT_ROUTER_SETTINGS,
      devices: [SCARLETT, MADI],
      ...first,
    }
    const change = (next: Partial<AudioRouterState>) => {
      state = { ...state, ...next }
      inside.computer.emit('audioRouter.onState', state)
      return Promise.resolve(ok(state))
    }
    inside.computer.answer({
      audioRouter: {
        getState: async () => ok(state),
        refreshDevices: async () => ok(state),
        save: (settings) => change({ settings }),
        // The buffer is read when the call comes, so a size saved just before is the one that
        // runs.
        start: () => change({ status: 'running', rate: 44_100, buffer: state.settings.buffer, latencyMs: 4 }),
        stop: () => change({ status: 'stopped' }),
      },
    })
  })
}

function Fresh() {
  useRouter({})
  return <AudioRouterSection />
}

function Running() {
  useRouter({
    status: 'running',
    settings: { ...DEFAULT_ROUTER_SETTINGS, interfaceUid: 'usb-1', madiUid: 'usb-2' },
    rate: 44_100,
    buffer: 64,
    latencyMs: 4,
    dropped: [1],
  })
  // Sends the same six peaks ten times a second, as a steady stream would come, until the story
  // goes away.
  useEffect(() => {
    const peaks = [-2, -20, -6, -30, -45, -70]
    const timer = setInterval(() => inside.computer.emit('audioRouter.onLevels', peaks), 100)
    return () => clearInterval(timer)
  }, [])
  return <AudioRouterSection />
}

/**
 * The uid 'x' belongs to neither listed device, so the settings point at an interface that the
 * list lacks, and `interfaceName` still holds its name.
 */
function Unplugged() {
  useRouter({
    status: 'error',
    error: 'Apollo x8 isn’t connected',
    settings: { ...DEFAULT_ROUTER_SETTINGS, interfaceUid: 'x', interfaceName: 'Apollo x8', madiUid: 'usb-2' },
  })
  return <AudioRouterSection />
}

function NoMac() {
  useRouter({ available: false, status: 'unavailable' })
  return <AudioRouterSection />
}

export const stories = { Fresh, Running, Unplugged, NoMac }
