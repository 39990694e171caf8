import { isStripId } from '../../../shared/domain/entities'
import { isPreampPath, P, type ParamKey, type ParamPath, splitParamKey } from '../../../shared/domain/params'
import type { SceneScope, SceneSection } from '../../../shared/domain/scenes'
import { accessRequestForParam } from '../../../shared/permissions/permissions'

/** Absent for what never enters or leaves the console through a scene, such as solo. */
export function sceneSectionOf(key: ParamKey): SceneSection | undefined {
  const { entity, path } = splitParamKey(key)
  // Also that of an input itself: whoever leaves the preamps out means those of all inputs.
  if (isPreampPath(path)) return 'preamp'
  if (entity.startsWith('fx.')) return 'fx'
  if (entity.startsWith('in.') || entity.startsWith('out.')) return 'routing'
  if (path.endsWith('.listen')) return undefined
  const dot = path.indexOf('.')
  return SECTION_OF_PATH.get(path) ?? (dot < 0 ? undefined : SECTION_OF_FAMILY.get(path.slice(0, dot)))
}

/**
 * With a few strips a scene still holds the effects that work on them, which only the console tells. But whoever keeps one microphone doesn't mean to mute the whole band with
 * it, to name everybody's inputs or to repatch the PA.
 */
export function inSceneScope(key: ParamKey, { sections, strips }: SceneScope): boolean {
  const section = sceneSectionOf(key)
  if (!section || !sections.includes(section)) return false
  const { entity, path } = splitParamKey(key)
  // What a strip has to do with an input only its patch tells: see `withoutStrangers`.
  if (strips === 'all' || (isPreampPath(path) && !isStripId(entity))) return true
  if (/^(mgrp|in|out)\./.test(entity)) return false
  if (!isStripId(entity) || strips.includes(entity)) return true
  // Kept with a musician's bus alone, his mix would be lost while the scene says that it holds sends.
  const { sendTarget } = accessRequestForParam(key)
  return sendTarget !== undefined && strips.includes(sendTarget)
}

const SECTION_OF_PATH = new Map<ParamPath, SceneSection>([
  [P.name, 'config'],
  [P.color, 'config'],
  [P.icon, 'config'],
  [P.tags, 'config'],
  [P.customLink, 'config'],
  [P.soloSafe, 'config'],
  [P.busMono, 'config'],
  [P.fader, 'mix'],
  [P.mute, 'mix'],
  [P.pan, 'mix'],
  [P.width, 'mix'],
  [P.inputTrim, 'preamp'],
  [P.inputPolarity, 'preamp'],
  [P.inputBalance, 'preamp'],
  // Whether the compressor comes before the EQ or after it. A recall without names or wiring still has to bring that.
  [P.procOrder, 'dyn'],
])

/** By the first word of a longer path. */
const SECTION_OF_FAMILY = new Map<string, SceneSection>([
  ['preamp', 'preamp'],
  ['gate', 'gate'],
  ['eq', 'eq'],
  ['filter', 'eq'],
  ['dyn', 'dyn'],
  ['send', 'sends'],
  ['input', 'routing'],
  ['insert', 'routing'],
  ['delay', 'routing'],
])
