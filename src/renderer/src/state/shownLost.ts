import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { type EntityId, isStripId } from '../../../shared/domain/entities'
import { isStripHeard, stripSilence } from '../../../shared/domain/outlets'
import { isOn, P, type ParamChange, type ParamValues, paramKey, splitParamKey } from '../../../shared/domain/params'
import type { RecallEffects } from '../../../shared/domain/scenes'
import { mayLoadConsoleScenes } from '../../../shared/permissions/permissions'
import { isLive, useConnectionStore } from './connectionStore'
import { useConsoleStore } from './consoleStore'
import { useSceneStore } from './sceneStore'
import { useSessionStore } from './sessionStore'
import { type Notification, useUiStore } from './uiStore'

type Values = Readonly<ParamValues>

/** By itself or by a group. */
export function isMutedNow(values: Values, { key }: Pick<ParamChange, 'key'>): boolean {
  const { entity } = splitParamKey(key)
  return isStripId(entity) ? stripSilence(values, entity) === 'muted' : isOn(values[paramKey(entity, P.mute)])
}

/** With its fader down, a wedge may still whistle. */
export function isSilentNow(values: Values, change: Pick<ParamChange, 'key'>): boolean {
  const { entity } = splitParamKey(change.key)
  return isMutedNow(values, change) || (isStripId(entity) && !isStripHeard(values, entity))
}

/**
 * Whether finishing the scene sets right what a notice tells of: whoever reads of it reads of all of them together. But a scene
 * that would turn up the microphone which somebody has muted in vain mends nothing.
 */
export function finishedBy({ silenced = [], opened = [], raised = [], lowered = [] }: Partial<RecallEffects>) {
  const quieter = new Set<EntityId>([...silenced, ...lowered])
  const finished = {
    open: new Set(silenced),
    'as loud as before': quieter,
    muted: new Set(opened),
    unknown: new Set([...quieter, ...opened, ...raised]),
  }
  return ({ lost }: Pick<Notification, 'lost'>): boolean =>
    !lost || lost.held.every(({ key }) => finished[lost.leftAs ?? 'unknown'].has(splitParamKey(key).entity))
}

/**
 * What is told of lost changes, oldest first. A strip that is silent for the moment isn't called open: it is again as soon as
 * its fader or its mute group is.
 */
export function useShownLost(): Notification[] {
  const effects = useSceneStore(({ unfinished }) => unfinished?.effects)
  const isTold = useSessionStore(({ policy }) => mayLoadConsoleScenes(policy))
  const isFinished = useMemo(() => finishedBy((isTold && effects) || {}), [effects, isTold])
  const live = useConnectionStore(({ connection }) => isLive(connection))
  const notifications = useUiStore((ui) => ui.notifications)
  // Beside what is only too loud, an open microphone that isn't named would pass for closed.
  const isAllFinished = notifications.every(isFinished)
  return useConsoleStore(
    useShallow(({ values }) =>
      notifications.filter(({ lost }) => {
        if (!lost || !live || lost.held.length === 0) return lost !== undefined
        if (isAllFinished) return false
        const isTooLoud = lost.leftAs === 'open' || lost.leftAs === 'as loud as before'
        return !isTooLoud || !lost.held.every((change) => isSilentNow(values, change))
      }),
    ),
  )
}
