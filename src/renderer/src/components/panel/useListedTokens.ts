import { useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { type ParamDescriptors, useConsoleStore } from '../../state/consoleStore'

/**
 * The parameters that the console lists for the model loaded at a place: "ch.1/gate" or "fx.3". In the console's
 * order; the same list until it changes.
 */
export const useListedTokens = (place: string): readonly string[] =>
  useConsoleStore(useShallow(({ descriptors }) => tokensOf(descriptors).get(place) ?? NONE))

/**
 * For half a second after another model is loaded, the console's list is still that of the old one, whose knobs would
 * stand under the new name. `isListOf` tells whether the list can be that of a model.
 */
export function useIsListOutdated(model: string, isListOf: (model: string) => boolean): boolean {
  const [{ current, before }, follow] = useState({ current: model, before: model })
  if (current !== model) follow({ current: model, before: current })
  return isListOf(before) && !isListOf(model)
}

const NONE: readonly string[] = []
const MODEL_PARAM = /^([^/]+\/(?:gate|eq|dyn)|fx\.\d+)[./]param\.(.+)$/

type ModelTokens = ReadonlyMap<string, readonly string[]>
const tokensByDescriptors = new WeakMap<Readonly<ParamDescriptors>, ModelTokens>()

/** Found for all places in one walk: the next one is opened without another, and there are 17,000 keys. */
function tokensOf(descriptors: Readonly<ParamDescriptors>): ModelTokens {
  const known = tokensByDescriptors.get(descriptors)
  if (known) return known
  const tokens = new Map<string, string[]>()
  for (const key in descriptors) {
    const [, place, token] = MODEL_PARAM.exec(key) ?? []
    if (!place || !token) continue
    const ofPlace = tokens.get(place)
    if (ofPlace) ofPlace.push(token)
    else tokens.set(place, [token])
  }
  tokensByDescriptors.set(descriptors, tokens)
  return tokens
}
