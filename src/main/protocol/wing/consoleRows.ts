/*
 * Describes the parameters of inputs, outputs, mute groups, effect slots and the console itself as
 * rows, which the bindings builder later joins to an entity. A row pairs a parameter path with an
 * address, a kind of value and optional notes on how to treat it. Notes are merged by spreading,
 * so the later one wins where two set the same field. Addresses are relative to the entity, except
 * for the console-wide rows, which hold full ones.
 */
import type { ConsoleTopology } from '../../../shared/domain/console'
import { aes50Path, monitorPath, P, talkPath } from '../../../shared/domain/params'
import { RANGES } from '../../../shared/domain/ranges'
import { modelsForSlot, WING_PREMIUM_SLOTS } from '../../../shared/fx/catalog'
import { RTA_TAPS, SOLO_TAPS } from './enumerations'
import type { TopologyChoices } from './topologyChoices'
import {
  choice,
  DETAIL,
  FIRST,
  NUMBER,
  number,
  numbers,
  OUTSIDE_SCENES,
  type Row,
  row,
  SHOWN,
  SWITCH,
  TEXT,
  WHOLE,
  whole,
} from './WingBinding'

// Inputs and outputs

const HAS_HEAD_AMP: ReadonlySet<string> = new Set(['LCL', 'A', 'B', 'C'])

/**
 * The group decides which rows an input gets: four common ones first, then additions for head
 * amps, user signals or the oscillator. A group such as $BUS matches none of the additions and
 * ends up with the four common rows, all read-only and outside snapshots.
 */
export function inputRows(group: string): Row[] {
  // An internal source takes its name, colour and icon from the bus or matrix behind it; the console ignores writes.
  const own = group.startsWith('$') ? SHOWN : {}
  // The notes in own come last so that they override DETAIL on an internal source. For other
  // groups own is empty and changes nothing.
  const rows = [
    row(P.name, 'name', TEXT, own),
    row(P.color, 'col', whole(RANGES.color), { ...DETAIL, ...own }),
    row(P.icon, 'icon', whole(RANGES.icon), { ...DETAIL, ...own }),
    row(P.ioMode, 'mode', choice(['M', 'ST', 'M/S']), { ...DETAIL, ...own }),
  ]
  // Another console controls this head amp: gain and phantom power follow that one.
  if (HAS_HEAD_AMP.has(group)) rows.push(row(P.remoteActive, '$ract', WHOLE, { ...DETAIL, ...SHOWN }))
  // Group, index, tap and side together point at one signal, for example CH, 12, POST, L. The
  // index range of 1 to 40 is fixed and doesn't follow the chosen group. OUTSIDE_SCENES keeps all
  // four out of snapshots.
  if (group === 'USR') {
    const detail = { ...DETAIL, ...OUTSIDE_SCENES }
    rows.push(
      row(P.userSignalGroup, 'user/grp', choice(['OFF', 'CH', 'AUX', 'BUS', 'MAIN', 'MTX']), detail),
      row(P.userSignalIndex, 'user/in', whole({ min: 1, max: 40, step: 1, scale: 'linear' }), detail),
      row(P.userSignalTap, 'user/tap', choice(['PRE', 'POST']), detail),
      row(P.userSignalLr, 'user/lr', choice(['L+R', 'L', 'R']), detail),
    )
  }
  // These rows carry no notes, just like the output source, so they take the defaults and are part
  // of snapshots.
  if (group === 'OSC') {
    rows.push(
      row(P.oscMode, 'osc/mode', choice(['SINE', 'PINK', 'WHITE'])),
      row(P.oscLevel, 'osc/lvl', number(RANGES.oscLevel, 'dB')),
      row(P.oscFreq, 'osc/f', number(RANGES.oscFreq, 'Hz')),
      row(P.mute, 'mute', SWITCH),
    )
  }
  return rows
}

/**
 * A source takes both rows, a group and a number within it. The number has no range here because
 * the groups differ in size.
 */
export const outputRows = (choices: TopologyChoices): Row[] => [
  row(P.outputSourceGroup, 'grp', choices.outputSource),
  row(P.outputSourceIndex, 'in', WHOLE),
]

// The console as a whole

export function consoleRows(topology: ConsoleTopology, choices: TopologyChoices): Row[] {
  // The closing map spreads OUTSIDE_SCENES over the notes of each row, so a row added here stays
  // out of snapshots without saying so. Talkback targets follow the topology: one more matrix adds
  // two rows, one for A and one for B. A dollar sign in an address doesn't tell whether it can be
  // written: /cfg/solo/$dim can, while /cfg/talk/$lvl is marked SHOWN. The analyser range runs
  // from 30 to 60 in steps of 30, which leaves just those two values.
  return [
    row(P.clockTime, '/$stat/time', TEXT, SHOWN),
    row(P.clockDate, '/$stat/date', TEXT, SHOWN),
    row(P.clockError, '/$stat/rtcerr', SWITCH, SHOWN),
    row(P.soloActive, '/$stat/solo', SWITCH, SHOWN),
    row(P.soloMode, '/cfg/solo/mode', choice(['LIVE', 'STUDIO', 'SIP'])),
    row(P.soloMonitor, '/cfg/solo/mon', TEXT, SHOWN),
    row(P.soloMuteOthers, '/cfg/solo/mute', SWITCH),
    row(P.soloDim, '/cfg/solo/$dim', SWITCH),
    row(P.soloMono, '/cfg/solo/$mono', SWITCH),
    row(P.soloFlip, '/cfg/solo/$flip', SWITCH),
    row(P.soloChannelTap, '/cfg/solo/chtap', choice(SOLO_TAPS)),
    row(P.soloBusTap, '/cfg/solo/bustap', choice(SOLO_TAPS)),
    row(P.soloMainTap, '/cfg/solo/maintap', choice(SOLO_TAPS)),
    row(P.soloMatrixTap, '/cfg/solo/mtxtap', choice(SOLO_TAPS)),

    row(P.talkAssign, '/cfg/talk/assign', choice(['OFF', 'CH40', 'AUX8'])),
    row(P.talkLevel, '/cfg/talk/$lvl', number(RANGES.fader, 'dB'), SHOWN),
    ...(['A', 'B'] as const).flatMap((talk) => [
      row(talkPath(talk, 'on'), `/cfg/talk/${talk}/$on`, SWITCH, FIRST),
      row(talkPath(talk, 'mode'), `/cfg/talk/${talk}/mode`, choice(['AUTO', 'PUSH', 'LATCH'])),
      row(talkPath(talk, 'monDim'), `/cfg/talk/${talk}/mondim`, number(RANGES.dim, 'dB')),
      row(talkPath(talk, 'busDim'), `/cfg/talk/${talk}/busdim`, number(RANGES.dim, 'dB')),
      row(talkPath(talk, 'indiv'), `/cfg/talk/${talk}/indiv`, SWITCH),
      ...(['bus', 'mtx', 'main'] as const).flatMap((kind) =>
        numbers(topology.strips[kind]).map((n) =>
          row(talkPath(talk, `${kind}.${n}`), `/cfg/talk/${talk}/${TALK_TARGET[kind]}${n}`, SWITCH, DETAIL),
        ),
      ),
    ]),

    ...([1, 2] as const).flatMap((n) => [
      row(monitorPath(n, 'source'), `/cfg/mon/${n}/src`, choices.monitorSource),
      row(monitorPath(n, 'sourceLevel'), `/cfg/mon/${n}/srclvl`, number(RANGES.fader, 'dB')),
      row(monitorPath(n, 'soloMix'), `/cfg/mon/${n}/srcmix`, number(RANGES.fader, 'dB')),
      row(monitorPath(n, 'level'), `/cfg/mon/${n}/$lvl`, number(RANGES.fader, 'dB'), FIRST),
      row(monitorPath(n, 'dim'), `/cfg/mon/${n}/dim`, number(RANGES.dim, 'dB')),
      row(monitorPath(n, 'pflDim'), `/cfg/mon/${n}/pfldim`, number(RANGES.dim, 'dB')),
      row(monitorPath(n, 'polarity'), `/cfg/mon/${n}/inv`, SWITCH),
      row(monitorPath(n, 'limit'), `/cfg/mon/${n}/lim`, number(RANGES.monLimit, 'dB')),
      row(monitorPath(n, 'delayOn'), `/cfg/mon/${n}/dly/on`, SWITCH),
      row(monitorPath(n, 'delay'), `/cfg/mon/${n}/dly/m`, number(RANGES.monDelay)),
    ]),

    row(P.altSwitch, '/io/altsw', SWITCH, FIRST),
    row(P.altOverride, '/io/autoaltovr', SWITCH),
    row(P.mainLink, '/cfg/mainlink', choice(['OFF', '2', '2-3', '2-4'])),
    row(P.oscReadOnly, '/$ctl/osc/ronly', SWITCH, { ...FIRST, ...SHOWN }),
    ...(['A', 'B', 'C'] as const).flatMap((port) => [
      row(aes50Path(port, 'status'), `/$stat/${port}/stat`, TEXT, SHOWN),
      row(aes50Path(port, 'device'), `/$stat/${port}/dev`, TEXT, SHOWN),
      row(aes50Path(port, 'errors'), `/$stat/${port}/errorsc`, WHOLE, { ...DETAIL, ...SHOWN }),
      row(aes50Path(port, 'errorsUnc'), `/$stat/${port}/errorsu`, WHOLE, { ...DETAIL, ...SHOWN }),
      row(aes50Path(port, 'remote'), `/$stat/rmt_${port.toLowerCase()}`, TEXT, { ...DETAIL, ...SHOWN }),
    ]),
    row(P.clockLock, '/$stat/lock', SWITCH, SHOWN),
    row(P.clockPpm, '/$stat/ppm', WHOLE, { ...DETAIL, ...SHOWN }),
    row(P.clockRate, '/$globals/clkrate', NUMBER, SHOWN),
    row(P.clockSource, '/$globals/clksrc', TEXT, SHOWN),
    row(P.stageConnectStatus, '/$stat/sc_stat', TEXT, { ...DETAIL, ...SHOWN }),
    row(P.stageConnectDevices, '/$stat/sc_devices', TEXT, { ...DETAIL, ...SHOWN }),

    row(P.rtaSource, '/cfg/rta/rtasrc', whole({ min: 0, max: 76, step: 1, scale: 'linear' })),
    row(P.rtaSourceActive, '/cfg/rta/$src', WHOLE, SHOWN),
    row(P.rtaTap, '/cfg/rta/rtatap', choice(RTA_TAPS)),
    row(P.rtaDecay, '/cfg/rta/rtadecay', choice(['SLOW', 'MED', 'FAST'])),
    row(P.rtaDetector, '/cfg/rta/rtadet', choice(['PEAK', 'RMS', 'AVG'])),
    row(P.rtaRange, '/cfg/rta/rtarange', number({ min: 30, max: 60, step: 30, scale: 'linear' }, 'dB')),
    row(P.rtaGain, '/cfg/rta/rtagain', number({ min: -5, max: 50, step: 1, scale: 'linear' }, 'dB')),
    row(P.rtaAuto, '/cfg/rta/rtaauto', SWITCH),
  ].map((consoleWide) => ({ ...consoleWide, about: { ...consoleWide.about, ...OUTSIDE_SCENES } }))
}

/**
 * Gives the address prefix of a talkback target: bus 3 becomes B3, matrix 8 becomes MX8 and main 4
 * becomes M4. It is read when consoleRows runs, so that function can't be called before this
 * module has finished loading.
 */
const TALK_TARGET = { bus: 'B', mtx: 'MX', main: 'M' } as const

/**
 * One array serves all mute groups, since the number of the group enters only when the rows are
 * bound. Changing it in place would change them all.
 */
export const MUTE_GROUP_ROWS = [row(P.name, 'name', TEXT, FIRST), row(P.mute, 'mute', SWITCH, FIRST)]

/**
 * Slots count from 1, and the slot equal to WING_PREMIUM_SLOTS is still a premium one. Callers
 * receive a shared list, hence the readonly type.
 */
export const fxSlotRows = (slot: number): readonly Row[] =>
  slot <= WING_PREMIUM_SLOTS ? PREMIUM_SLOT_ROWS : STANDARD_SLOT_ROWS

/**
 * Only the model choices depend on the slot. The host strip and position are reported by the
 * console and can't be set through these rows.
 */
const rowsOfSlot = (slot: number): Row[] => [
  row(P.fxModel, 'mdl', choice(modelsForSlot(slot).map((model) => model.code))),
  row(P.fxMix, 'fxmix', number(RANGES.percent, '%')),
  row(P.fxHostStrip, '$a_chn', WHOLE, SHOWN),
  row(P.fxHostPosition, '$a_pos', WHOLE, SHOWN),
]
/**
 * Slot 1 stands for all premium slots and the first slot past the limit for all standard ones.
 * This holds as long as modelsForSlot gives the same models throughout each class. Building the
 * rows once also lets the slots share their model lists.
 */
const PREMIUM_SLOT_ROWS = rowsOfSlot(1)
const STANDARD_SLOT_ROWS = rowsOfSlot(WING_PREMIUM_SLOTS + 1)
