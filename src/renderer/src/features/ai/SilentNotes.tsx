/*
 * Warns when a strip that the proposal unmutes or turns up would stay silent all the same. It
 * picks those strips from the rows, lays the proposed values over the live ones and looks for a
 * reason in the result. Strips with the same reason share one warning. This runs again at each
 * store update, so a warning goes as soon as its cause does.
 */
import Alert from '@mui/material/Alert'
import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { isStripId, type StripId } from '../../../../shared/domain/entities'
import { groupSilence, groupsOf } from '../../../../shared/domain/groupSilence'
import { type SendKeys, sendKeys, stripSilence } from '../../../../shared/domain/outlets'
import { P, type ParamKey, type ParamValues, splitParamKey } from '../../../../shared/domain/params'
import { isSoloedOut } from '../../../../shared/domain/soloInPlace'
import type { AiProposalRow } from '../../../../shared/ipc/records'
import { stripMark } from '../../components/strip/stripMark'
import { useConsoleStore } from '../../state/consoleStore'
import { numberedName } from '../../state/identitySelectors'
import { stripFeatures } from '../../state/selectors'
import { silencerOf } from '../../state/useSilencerName'
import { someNames } from '../../utils/someNames'

/** Also once applied: "Applied 1" promises a microphone that a mute group may keep silent. */
export function SilentNotes({ rows }: { rows: readonly AiProposalRow[] }) {
  const opened = useMemo(() => openedBy(rows), [rows])
  // These become the own properties of an object whose prototype is the live values: a read finds
  // the proposed value first, then the live one. Listing its keys would give the changes only.
  const changes = useMemo(() => Object.fromEntries(rows.map(({ key, to }) => [key, plainValue(to)])), [rows])
  const notes = useConsoleStore(
    useShallow(({ values, descriptors }) => {
      if (opened.length === 0) return NONE
      // A copy of all values would take longer than a frame.
      const after: ParamValues = Object.setPrototypeOf({ ...changes }, values)
      // Keyed by reason, so two strips with MUTE on give one line with both names. It also keeps
      // the notes distinct, as their React keys need.
      const strips = new Map<string, string[]>()
      for (const strip of opened) {
        const sends = stripFeatures(descriptors, strip).sendTargets.map((mix) => sendKeys(strip, mix))
        const reason = reasonOf(after, strip, sends)
        // Names come from the live values, not from the proposed ones.
        if (reason) strips.set(reason, [...(strips.get(reason) ?? []), numberedName(values, strip)])
      }
      return Array.from(strips, ([reason, names]) => `${someNames(names)}: ${reason}.`)
    }),
  )
  return notes.map((note) => (
    <Alert key={note} severity="warning" sx={{ my: 1 }}>
      {note}
    </Alert>
  ))
}

const NONE: readonly string[] = []

/** The strips that somebody expects to hear, or to hear louder. */
function openedBy(rows: readonly AiProposalRow[]): StripId[] {
  const strips = rows.flatMap(({ key, from, to }) => {
    const { entity, path } = splitParamKey(key as ParamKey)
    // A mute that goes from "on" to "off" counts, and a fader from "-10" to "-5"; a fader that
    // goes down does not.
    const isOpened = (path === P.mute && from !== to && to === 'off') || (path === P.fader && Number(to) > Number(from))
    return isOpened && isStripId(entity) ? [entity] : []
  })
  return [...new Set(strips)]
}

/** Of a row, which is written for people. */
function plainValue(text: string): boolean | number | string {
  if (text === 'on' || text === 'off') return text === 'on'
  // "-2.5" becomes the number −2.5 and a word stays text. Empty text is caught first, because
  // Number would make it 0.
  return text === '' || Number.isNaN(Number(text)) ? text : Number(text)
}

function reasonOf(values: ParamValues, strip: StripId, sends: readonly SendKeys[]): string | undefined {
  // Solo is only considered when no group silences the strip.
  const group = groupSilence(values, groupsOf(values, strip)) ?? (isSoloedOut(values, strip) ? 'solo' : undefined)
  const mark = stripMark(values, strip, sends, group)
  // A strip can carry a mark and still be heard; then the mark's own words are the reason, without
  // "still silent".
  if (mark?.isHeard) return mark.spoken
  const silencer = mark?.group && silencerOf(values, strip, mark.group)
  if (silencer) {
    // A silencer is either another strip, shown by its name, or a group: "mgrp.3" reads "mute
    // group 3".
    const name = isStripId(silencer) ? numberedName(values, silencer) : silencer.replace('mgrp.', 'mute group ')
    return `still silent, muted by ${name}${mark.group === 'dcaDown' ? ', which is down' : ''}`
  }
  if (mark) return `still silent, ${mark.spoken}`
  // The strip's own mute and fader come last. If they give nothing either, the result is undefined
  // and no warning appears.
  const own = stripSilence(values, strip)
  return own && `still silent, ${own === 'muted' ? 'MUTE is on' : 'the fader is down'}`
}
