/*
 * Builds the parameter tree that the emulator starts from, sized by the topology. Reset values for
 * the bound addresses come first, so that the channel patch, inputs, outputs and models put after
 * them have the last word. Child lists are set along the way, because leaves alone don't tell
 * which strips, slots or inputs a node has.
 */
import { buildWingBindings } from '../../src/main/protocol/wing/bindings'
import { RESET_MODEL, wingResetValue } from '../../src/main/protocol/wing/resetState'
import { processorSections, WING_DEFAULT_TOPOLOGY, WING_STRIP_ROOT } from '../../src/main/protocol/wing/topology'
import type { ConsoleTopology } from '../../src/shared/domain/console'
import { STRIP_KINDS } from '../../src/shared/domain/entities'
import { loadFxModel, loadSectionModel } from './models'
import { ParameterTree } from './ParameterTree'

/**
 * By slot number. Slots not named here start with `NONE`, and entries beyond the topology's slots
 * go unused: with one slot, only `HALL` is loaded.
 */
const START_EFFECTS: Readonly<Record<number, string>> = { 1: 'HALL', 2: 'PLATE', 3: 'ST-DL', 9: 'GEQ' }

/** A console after a reset, with a small stage patched to it and a few effects loaded. */
export function buildStartState(topology: ConsoleTopology): ParameterTree {
  const tree = new ParameterTree()
  for (const { address, wire } of buildWingBindings(topology)) tree.put(address, wire, wingResetValue(address, wire))
  patchChannels(tree, topology)
  addInputs(tree, topology)
  addOutputs(tree, topology)

  for (const kind of STRIP_KINDS) {
    const node = `/${WING_STRIP_ROOT[kind]}`
    const strips = countTo(topology.strips[kind])
    tree.nodes.set(node, strips)
    for (const section of processorSections(kind)) {
      const code = RESET_MODEL[section]
      // `mix` and `gain` keep the reset values put above, as loading a model fills them only where
      // they are absent.
      for (const strip of strips) loadSectionModel(tree, { root: `${node}/${strip}`, kind, section, code })
    }
  }

  tree.nodes.set('/mgrp', countTo(topology.muteGroups))
  tree.nodes.set('/fx', countTo(topology.fxSlots))
  for (let slot = 1; slot <= topology.fxSlots; slot++) loadFxModel(tree, slot, START_EFFECTS[slot] ?? 'NONE')
  return tree
}

/**
 * Channels 1 to 8 take the `LCL` input of their own number; channel 9 starts over at input 1 of
 * `A`. With `clink` at 0 a strip shows its own name, not that of its source.
 */
function patchChannels(tree: ParameterTree, topology: ConsoleTopology): void {
  for (let n = 1; n <= topology.strips.ch; n++) {
    const local = n <= 8
    tree.put(`/ch/${n}/in/conn/grp`, 'string', local ? 'LCL' : 'A')
    tree.put(`/ch/${n}/in/conn/in`, 'int', local ? n : n - 8)
    tree.put(`/ch/${n}/name`, 'string', `CH ${n}`)
    tree.put(`/ch/${n}/clink`, 'bool', 0)
  }
}

const INPUT_NAMES: Readonly<Record<string, string>> = { LCL: 'Local', A: 'Stage' }

function addInputs(tree: ParameterTree, { sourceGroups }: ConsoleTopology): void {
  tree.nodes.set('/io/in', Object.keys(sourceGroups))
  for (const [group, count] of Object.entries(sourceGroups)) {
    const inputs = countTo(count)
    tree.nodes.set(`/io/in/${group}`, inputs)
    for (const input of inputs) {
      const root = `/io/in/${group}/${input}`
      tree.put(`${root}/g`, 'float', group === 'LCL' ? 20 : 0)
      tree.put(`${root}/vph`, 'bool', 0)
      tree.put(`${root}/mode`, 'string', 'M')
      // Groups without an entry get no name leaf at all.
      const name = INPUT_NAMES[group]
      if (name) tree.put(`${root}/name`, 'string', `${name} ${input}`)
    }
  }
}

function addOutputs(tree: ParameterTree, topology: ConsoleTopology): void {
  // A topology may leave out its output groups; the default ones then apply.
  const groups = topology.outputGroups ?? WING_DEFAULT_TOPOLOGY.outputGroups ?? {}
  tree.nodes.set('/io/out', Object.keys(groups))
  for (const [group, count] of Object.entries(groups)) {
    tree.nodes.set(`/io/out/${group}`, countTo(count))
    for (let n = 1; n <= count; n++) {
      const [source, index] = startSource(group, n)
      tree.put(`/io/out/${group}/${n}/grp`, 'string', source)
      tree.put(`/io/out/${group}/${n}/in`, 'int', index)
    }
  }
}

/**
 * `LCL` outputs 1 and 2 carry `MAIN` 1 and 2, and output 3 starts with `BUS` 1. `A` carries the
 * bus of the same number, and other groups start unpatched.
 */
function startSource(group: string, output: number): [group: string, index: number] {
  if (group === 'LCL') return output <= 2 ? ['MAIN', output] : ['BUS', output - 2]
  return group === 'A' ? ['BUS', output] : ['OFF', 1]
}

/**
 * Child tokens as texts, counted from 1: 3 gives '1', '2', '3', and 0 gives an empty list.
 */
const countTo = (count: number) => Array.from({ length: count }, (_, at) => String(at + 1))
