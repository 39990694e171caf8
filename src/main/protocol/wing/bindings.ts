/*
 * Turns a console topology into one flat list of bindings between parameter keys and console
 * addresses. The choice lists are worked out first, the row builders put them into their rows, and
 * bind and bindAll join each row to the key and address of its entity.
 */
import type { ConsoleTopology } from '../../../shared/domain/console'
import { fxId, ioId, mgrpId, STRIP_KINDS } from '../../../shared/domain/entities'
import { consoleRows, fxSlotRows, inputRows, MUTE_GROUP_ROWS, outputRows } from './consoleRows'
import { stripBindings } from './stripBindings'
import { topologyChoices } from './topologyChoices'
import { bind, bindAll, numbers, type WingBinding } from './WingBinding'

/** Every binding that follows from the topology alone. */
export function buildWingBindings(topology: ConsoleTopology): WingBinding[] {
  // Made once per call and handed to all builders that need it, so strips share the same arrays
  // instead of holding copies.
  const choices = topologyChoices(topology)
  // Console-wide rows are bound with an empty base because they already carry full addresses; the
  // others are relative to their entity. A topology without output groups simply yields no output
  // bindings.
  return [
    ...STRIP_KINDS.flatMap((kind) => stripBindings(kind, topology, choices)),
    ...Object.entries(topology.sourceGroups).flatMap(([group, size]) =>
      bindAll(
        size,
        (n) => ioId('in', group, n),
        (n) => `/io/in/${group}/${n}`,
        inputRows(group),
      ),
    ),
    ...Object.entries(topology.outputGroups ?? {}).flatMap(([group, size]) =>
      bindAll(
        size,
        (n) => ioId('out', group, n),
        (n) => `/io/out/${group}/${n}`,
        outputRows(choices),
      ),
    ),
    ...consoleRows(topology, choices).map((row) => bind('sys', '', row)),
    ...bindAll(topology.muteGroups, mgrpId, (n) => `/mgrp/${n}`, MUTE_GROUP_ROWS),
    ...numbers(topology.fxSlots).flatMap((n) => fxSlotRows(n).map((row) => bind(fxId(n), `/fx/${n}`, row))),
  ]
}
