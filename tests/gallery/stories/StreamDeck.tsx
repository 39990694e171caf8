/*
 * Shows the Stream Deck settings against a pretended computer that answers the section's requests.
 * useDeck fills the desk and installs the answers; they share a status and a config held in its
 * closure, so a change made through one call is seen by the next.
 */
import { useState } from 'react'
import { ConfirmDialogHost } from '../../../src/renderer/src/components/controls/ConfirmDialogHost'
import { StreamDeckSection } from '../../../src/renderer/src/features/settings/streamDeck/StreamDeckSection'
import { defaultStreamDeckConfig } from '../../../src/shared/defaults/streamDeck'
import { ok } from '../../../src/shared/ipc/results'
import type { StreamDeckStatus } from '../../../src/shared/schemas/streamDeck'
import { inside, onDesk } from '../inside'

/** Plays the computer with a device on it, or without. */
function useDeck(device: Partial<StreamDeckStatus>) {
  // Runs in the first render, before StreamDeckSection is rendered, so its first request already
  // finds an answer.
  useState(() => {
    onDesk({
      'ch.1/shown.name': 'Kick In',
      'ch.1/mute': true,
      'ch.2/shown.name': 'Snare Top',
      'ch.2/shown.color': 8,
      'ch.3/shown.name': 'Lead Vox',
      'ch.3/shown.color': 6,
      'mgrp.2/name': 'DRUMS',
    })
    // A device of 5 by 3 keys unless `device` says otherwise. `keyCount` is not worked out from
    // the grid, so a caller must change all three together, as Large does with 8 × 4 = 32.
    let status: StreamDeckStatus = { supported: true, connected: true, columns: 5, rows: 3, keyCount: 15, page: 0 }
    status = { ...status, ...device }
    // Comes after the merge, because the default config depends on the final number of keys.
    let config = defaultStreamDeckConfig(status.keyCount)
    inside.computer.answer({
      streamDeck: {
        // Reads the variables at the time of the call, so it returns what setConfig stored and the
        // page that showPage set. showPage also emits the new status, which tells listeners
        // without a new request.
        get: async () => ok({ status, config }),
        async setConfig(next) {
          config = next as typeof config
          return ok(config)
        },
        press: async () => ok(),
        async showPage(page) {
          status = { ...status, page }
          inside.computer.emit('streamDeck.onStatus', status)
          return ok()
        },
      },
    })
  })
}

function Small() {
  useDeck({ model: 'Stream Deck MK.2' })
  return (
    <>
      <StreamDeckSection />
      <ConfirmDialogHost />
    </>
  )
}

function Large() {
  useDeck({ model: 'Stream Deck XL', columns: 8, rows: 4, keyCount: 32 })
  return <StreamDeckSection />
}

function Absent() {
  // Only the connection changes: the status still says supported and keeps the 5 by 3 size.
  useDeck({ connected: false })
  return <StreamDeckSection />
}

export const stories = { Small, Large, Absent }
