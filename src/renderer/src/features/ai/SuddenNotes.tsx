/*
 * Warns of proposed changes that are heard at once and across the desk, before they are applied.
 * The rows are reduced to real changes, and these are combined with the live values to see what
 * would hold afterwards. Solo in place, the alt switch, outputs that lose their source and new
 * models are checked in turn, each adding at most one sentence.
 */
import Alert from '@mui/material/Alert'
import { useShallow } from 'zustand/react/shallow'
import { ALT_SWITCH } from '../../../../shared/domain/altSources'
import { parseIoId } from '../../../../shared/domain/entities'
import { isModelPath, isOn, P, type ParamKey, type ParamValues, splitParamKey } from '../../../../shared/domain/params'
import { INPUT_SOLOS, inPlaceText, SOLO_IN_PLACE, SOLO_MODE } from '../../../../shared/domain/soloInPlace'
import type { AiProposalRow } from '../../../../shared/ipc/records'
import { outputTarget } from '../../components/routing/patching'
import { takenOff } from '../../components/routing/takenOff'
import { useConsoleStore } from '../../state/consoleStore'

/** What the pages ask before they do it: a row of the table doesn't say that the mains fall silent. */
export function SuddenNotes({ rows }: { rows: readonly AiProposalRow[] }) {
  // The list is built anew at each store update; useShallow compares the sentences, so the notes
  // are only drawn again when one differs.
  const warnings = useConsoleStore(useShallow(({ values }) => warningsOn(rows, values)))
  return warnings.map((warning) => (
    <Alert key={warning} severity="warning" sx={{ my: 1 }}>
      {warning}
    </Alert>
  ))
}

function warningsOn(rows: readonly AiProposalRow[], values: Readonly<ParamValues>): string[] {
  const changes = new Map(rows.filter(({ from, to }) => from !== to).map(({ key, from, to }) => [key, { from, to }]))
  const warnings: string[] = []

  // A solo with a row counts by its proposed value, any other by its live one: one that is on
  // already and one to be switched on make two.
  const soloed = INPUT_SOLOS.filter((solo) => (changes.has(solo) ? changes.get(solo)?.to === 'on' : isOn(values[solo])))
  const isInPlace = (changes.get(SOLO_MODE)?.to ?? values[SOLO_MODE]) === SOLO_IN_PLACE
  // Solos that the proposal switches off aren't in soloed, so they alone don't raise the warning.
  // Neither does a state the desk is already in.
  const isOwn = changes.has(SOLO_MODE) || soloed.some((solo) => changes.has(solo))
  if (isInPlace && isOwn && soloed.length > 0) warnings.push(inPlaceText(soloed.length))

  // Undefined without a change of the switch, and then neither sentence is added.
  const alt = changes.get(ALT_SWITCH)?.to
  if (alt === 'on') warnings.push('Every channel switches to its alt source, at once. Live inputs are not heard.')
  if (alt === 'off') warnings.push('Every channel goes back to its main (live) input, at once.')

  const paths = Array.from(changes, ([key, { from }]) => ({ ...splitParamKey(key as ParamKey), from }))
  const patched = paths.filter(({ path }) => path === P.outputSourceGroup || path === P.outputSourceIndex)
  // Group and index of one output are two rows but one entity, which the Set counts once. An
  // entity that doesn't parse as an input or output is dropped.
  const outputs = [...new Set(patched.map(({ entity }) => entity))].flatMap((entity) => parseIoId(entity) ?? [])
  const targets = outputs.map(({ group, index }) => outputTarget(group, index))
  warnings.push(takenOff(values, targets, 'OFF', 0))

  // From "NONE" there is no earlier model whose settings could be lost. Several new models still
  // give one sentence.
  if (paths.some(({ path, from }) => isModelPath(path) && from !== 'NONE'))
    warnings.push('A new model starts with its own settings. Undo brings back those of the old one.')
  // Drops the empty text that stands for "nothing to warn of".
  return warnings.filter(Boolean)
}
