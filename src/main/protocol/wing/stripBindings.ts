/*
 * Builds the table that ties each strip parameter to its console address, as plain data without
 * any traffic. The work goes in two steps: rows with relative paths are made once per strip kind,
 * then bound to the root of each strip of that kind. Choices that depend on the console come in
 * with the topology and its choices; the others are fixed when the module loads. Preamps stand
 * apart, since their address follows the patched input and not the strip.
 */
import type { ConsoleTopology } from '../../../shared/domain/console'
import { type EntityId, type StripId, type StripKind, stripIndexOf, stripKindOf } from '../../../shared/domain/entities'
import { P, sendPath } from '../../../shared/domain/params'
import { RANGES } from '../../../shared/domain/ranges'
import { mayHavePreamp } from '../../../shared/domain/sourceGroups'
import { pluginModels } from '../../../shared/fx/plugins'
import {
  DELAY_MODES,
  HIGH_CUT_SLOPES,
  LOW_CUT_SLOPES,
  SC_FILTER_TYPES,
  sidechainTaps,
  WING_PROC_ORDERS,
  WING_SEND_MODES,
  XO_TYPES,
} from './enumerations'
import {
  stripRoot,
  stripsOf,
  WING_HAS_FILTER,
  WING_HAS_GATE,
  WING_HAS_GROUP_TAGS,
  WING_HAS_POST_INSERT,
  WING_HAS_SOURCE,
} from './topology'
import type { TopologyChoices } from './topologyChoices'
import {
  bind,
  choice,
  DETAIL,
  FIRST,
  number,
  OUTSIDE_SCENES,
  type Row,
  row,
  SHOWN,
  SWITCH,
  TEXT,
  WHOLE,
  type WingBinding,
  whole,
} from './WingBinding'

/** What all strips of one kind have, whatever they have loaded and wherever they are patched. */
export function stripBindings(kind: StripKind, topology: ConsoleTopology, choices: TopologyChoices): WingBinding[] {
  // Rows hold only paths relative to a strip, so one list serves the whole kind; just the root
  // differs, such as "/ch/3" and "/ch/4".
  const rows = stripRows(kind, choices)
  const sends = sendTargets(kind, topology).map((target) => ({ target, rows: sendRows(kind, target) }))
  return stripsOf(topology, kind).flatMap((strip) => {
    const root = stripRoot(strip)
    const own = rows.map((row) => bind(strip, root, row))
    // Targets were listed per kind, so a bus finds itself among them and is dropped here by id:
    // bus.3 gets the sends to the other buses, but none to bus.3.
    for (const send of sends) {
      // A bus never sends to itself.
      if (send.target !== strip) for (const row of send.rows) own.push(bind(strip, root, row))
    }
    return own
  })
}

/**
 * The preamp of an input strip, at the input that feeds it. A strip that is off or plays a mix or a recording has none: to
 * ask for it would hold up each read of the console by 6 s.
 */
export function preampBindings(strip: EntityId, group: string, index: number): [WingBinding, WingBinding] | undefined {
  // Callers must expect undefined, and must not ask for a preamp then.
  if (!mayHavePreamp(group)) return undefined
  // Group "A" with index 5 gives "/io/in/A/5".
  const root = `/io/in/${group}/${index}`
  // The key belongs to the strip but the address to the input, so two strips on one input share
  // addresses under different keys. The dynamic mark keeps both out of the first pass of a sync
  // and out of the first-screen values probed with each heartbeat.
  return [
    { ...bind(strip, root, PREAMP_GAIN), dynamic: 'preamp' },
    { ...bind(strip, root, PREAMP_PHANTOM), dynamic: 'preamp' },
  ]
}

const PREAMP_GAIN = row(P.preampGain, 'g', number(RANGES.preampGain, 'dB'))
const PREAMP_PHANTOM = row(P.preampPhantom, 'vph', SWITCH)

/**
 * Channel and aux strips share this list; buses, mains and matrices take the one below.
 */
const INPUT_KEY_TAP = choice(sidechainTaps('ch'))
const BUS_KEY_TAP = choice(sidechainTaps('bus'))
const MODEL_CODES = {
  gate: choice(pluginModels('gate').map((model) => model.code)),
  eq: choice(pluginModels('eq').map((model) => model.code)),
  dyn: choice(pluginModels('dyn').map((model) => model.code)),
}

/**
 * Rows are added in steps, each guarded by what the kind has. Only relative paths belong here,
 * because the result is bound to many strips.
 */
function stripRows(kind: StripKind, choices: TopologyChoices): Row[] {
  const rows = [
    row(P.name, 'name', TEXT, FIRST),
    row(P.color, 'col', whole(RANGES.color), FIRST),
    row(P.icon, 'icon', whole(RANGES.icon), DETAIL),
    row(P.fader, 'fdr', number(RANGES.fader, 'dB'), FIRST),
    row(P.mute, 'mute', SWITCH, FIRST),
    row(P.solo, '$solo', SWITCH, { ...FIRST, ...OUTSIDE_SCENES }),
  ]
  // A DCA ends with the six rows above. Whatever is added below this line never reaches one, so a
  // parameter for all kinds must go above it.
  if (kind === 'dca') return rows

  // True for ch and aux; it also decides further down where the delay lives and which key lists
  // apply.
  const isInput = WING_HAS_SOURCE.has(kind)
  rows.push(
    // What the console shows: with custom link on, what the input source is called.
    row(P.shownName, '$name', TEXT, { ...FIRST, ...SHOWN }),
    row(P.shownColor, '$col', whole(RANGES.color), { ...FIRST, ...SHOWN }),
    row(P.shownIcon, '$icon', whole(RANGES.icon), { ...DETAIL, ...SHOWN }),
  )
  if (isInput) rows.push(row(P.customLink, 'clink', SWITCH, FIRST))
  // With DCAs already gone, only matrices are left out here.
  if (WING_HAS_GROUP_TAGS.has(kind)) rows.push(row(P.tags, 'tags', TEXT, FIRST))
  rows.push(
    row(P.pan, 'pan', number(RANGES.pan), FIRST),
    row(P.width, 'wid', number(RANGES.width, '%')),
    row(P.inputTrim, 'in/set/trim', number(RANGES.trim, 'dB')),
    row(P.inputPolarity, 'in/set/inv', SWITCH),
    row(P.inputBalance, 'in/set/bal', number(RANGES.balance, 'dB')),
    row(P.preInsertOn, 'preins/on', SWITCH, DETAIL),
    row(P.preInsertSlot, 'preins/ins', TEXT, DETAIL),
  )
  if (kind === 'ch') rows.push(row(P.procOrder, 'proc', choice(WING_PROC_ORDERS)))
  if (WING_HAS_POST_INSERT.has(kind)) {
    rows.push(row(P.postInsertOn, 'postins/on', SWITCH, DETAIL), row(P.postInsertSlot, 'postins/ins', TEXT, DETAIL))
  }
  // The patch takes two parameters, group and index, and the alternative source has its own pair.
  // Both groups use the same choice, which is handed in because it depends on the console.
  if (isInput) {
    rows.push(
      row(P.inputSourceGroup, 'in/conn/grp', choices.channelSource, FIRST),
      row(P.inputSourceIndex, 'in/conn/in', WHOLE, FIRST),
      row(P.inputAltSourceGroup, 'in/conn/altgrp', choices.channelSource, DETAIL),
      row(P.inputAltSourceIndex, 'in/conn/altin', WHOLE, DETAIL),
      row(P.inputAltSourceOn, 'in/set/altsrc', SWITCH),
    )
  }
  if (WING_HAS_FILTER.has(kind)) {
    rows.push(
      row(P.lowCutOn, 'flt/lc', SWITCH),
      row(P.lowCutFreq, 'flt/lcf', number(RANGES.lowCut, 'Hz')),
      row(P.highCutOn, 'flt/hc', SWITCH),
      row(P.highCutFreq, 'flt/hcf', number(RANGES.highCut, 'Hz')),
      row(P.lowCutSlope, 'flt/lcs', choice(LOW_CUT_SLOPES), DETAIL),
      row(P.highCutSlope, 'flt/hcs', choice(HIGH_CUT_SLOPES), DETAIL),
    )
  }
  if (WING_HAS_GATE.has(kind)) {
    rows.push(row(P.gateOn, 'gate/on', SWITCH), row(P.gateModel, 'gate/mdl', MODEL_CODES.gate))
  }
  // Inputs keep their delay among the input settings, the others in a node of its own: the time of
  // an aux is at "in/set/dly", that of a bus at "dly/dly".
  const delay = isInput
    ? { on: 'in/set/dlyon', mode: 'in/set/dlymode', time: 'in/set/dly' }
    : { on: 'dly/on', mode: 'dly/mode', time: 'dly/dly' }
  rows.push(
    row(P.eqOn, 'eq/on', SWITCH),
    row(P.eqModel, 'eq/mdl', MODEL_CODES.eq),
    row(P.delayOn, delay.on, SWITCH, DETAIL),
    row(P.delayMode, delay.mode, choice(DELAY_MODES), DETAIL),
    row(P.delayTime, delay.time, number(RANGES.delay), DETAIL),
  )
  rows.push(
    ...(isInput
      ? [row(P.inputMode, 'in/set/$mode', TEXT, SHOWN), row(P.soloSafe, 'solosafe', SWITCH, DETAIL)]
      : [row(P.busMono, 'busmono', SWITCH, DETAIL)]),
  )

  // Gate and dynamics draw on the same key source and tap lists, so a change here reaches both.
  const keySource = isInput ? choices.inputKey : choices.busKey
  const keyTap = isInput ? INPUT_KEY_TAP : BUS_KEY_TAP
  if (WING_HAS_GATE.has(kind)) {
    rows.push(
      row(P.gateScType, 'gatesc/type', choice(SC_FILTER_TYPES), DETAIL),
      row(P.gateScFreq, 'gatesc/f', number(RANGES.scFreq, 'Hz'), DETAIL),
      row(P.gateScQ, 'gatesc/q', number(RANGES.scQ), DETAIL),
      row(P.gateScSource, 'gatesc/src', keySource, DETAIL),
      row(P.gateScTap, 'gatesc/tap', keyTap, DETAIL),
      row(P.gateScListen, 'gatesc/$solo', SWITCH, { ...DETAIL, ...OUTSIDE_SCENES }),
    )
  }
  // Not guarded by a kind check: all but DCAs get here, the same five kinds that WING_HAS_DYN
  // names. A kind without dynamics would need a condition.
  rows.push(
    row(P.dynScType, 'dynsc/type', choice(SC_FILTER_TYPES), DETAIL),
    row(P.dynScFreq, 'dynsc/f', number(RANGES.scFreq, 'Hz'), DETAIL),
    row(P.dynScQ, 'dynsc/q', number(RANGES.scQ), DETAIL),
    row(P.dynScSource, 'dynsc/src', keySource, DETAIL),
    row(P.dynScTap, 'dynsc/tap', keyTap, DETAIL),
    row(P.dynScListen, 'dynsc/$solo', SWITCH, { ...DETAIL, ...OUTSIDE_SCENES }),
    row(P.dynXoType, 'dynxo/type', choice(XO_TYPES), DETAIL),
    row(P.dynXoDepth, 'dynxo/depth', number(RANGES.xoDepth, 'dB'), DETAIL),
    row(P.dynXoFreq, 'dynxo/f', number(RANGES.scFreq, 'Hz'), DETAIL),
    row(P.dynXoListen, 'dynxo/$solo', SWITCH, { ...DETAIL, ...OUTSIDE_SCENES }),
    row(P.dynOn, 'dyn/on', SWITCH),
    row(P.dynModel, 'dyn/mdl', MODEL_CODES.dyn),
    row(P.dynMakeup, 'dyn/gain', number(RANGES.dynMakeup, 'dB')),
    row(P.dynMix, 'dyn/mix', number(RANGES.percent, '%')),
  )
  return rows
}

/**
 * Gives the targets for a whole kind, including a bus as its own target, which stripBindings sorts
 * out. Matrices and DCAs send nowhere, so they get no send rows.
 */
function sendTargets(kind: StripKind, topology: ConsoleTopology): StripId[] {
  switch (kind) {
    case 'ch':
    case 'aux':
    case 'bus':
      return stripsOf(topology, 'bus', 'mtx', 'main')
    case 'main':
      return stripsOf(topology, 'mtx')
    case 'mtx':
    case 'dca':
      return []
  }
}

/** "/send/3" is a bus from wherever it is sent: a matrix is "/send/MX3" there, a main has a node of its own. */
function sendToken(target: StripId): string {
  const n = stripIndexOf(target)
  // So main.2 gives "main/2", mtx.3 "send/MX3" and bus.3 "send/3". Without the prefix, matrix 3
  // and bus 3 would share one address. Only buses reach the default, as sendTargets yields no
  // other kind.
  switch (stripKindOf(target)) {
    case 'main':
      return `main/${n}`
    case 'mtx':
      return `send/MX${n}`
    default:
      return `send/${n}`
  }
}

/** Inputs choose where a send taps them; buses and mains only switch it to before the fader. */
function sendRows(kind: StripKind, target: StripId): Row[] {
  const token = sendToken(target)
  const rows = [
    row(sendPath(target, 'level'), `${token}/lvl`, number(RANGES.fader, 'dB')),
    row(sendPath(target, 'on'), `${token}/on`, SWITCH),
  ]
  // Level and on exist for each send; the rest depends on both ends. Bus to matrix has three rows,
  // channel to bus five, and channel to main just the first two.
  if (!WING_HAS_SOURCE.has(kind)) {
    rows.push(row(sendPath(target, 'pre'), `${token}/pre`, SWITCH))
  } else if (stripKindOf(target) !== 'main') {
    rows.push(
      row(sendPath(target, 'mode'), `${token}/mode`, choice(WING_SEND_MODES)),
      row(sendPath(target, 'pan'), `${token}/pan`, number(RANGES.pan)),
      row(sendPath(target, 'plink'), `${token}/plink`, SWITCH),
    )
  }
  return rows
}
