import { type StripId, type StripKind, stripKindOf } from '../domain/entities'
import { isPreampPath, P, type ParamKey, type ParamPath, splitParamKey } from '../domain/params'

export const ROLES = ['administrator', 'engineer', 'musician'] as const
export type Role = (typeof ROLES)[number]

export const CAPABILITIES = [
  'mix.fader',
  'mix.mute',
  'mix.pan',
  'mix.solo',
  'mix.name',
  'preamp.edit',
  'processing.edit',
  'sends.edit',
  'routing.edit',
  'fx.edit',
  'dca.edit',
  'scenes.recall',
  'scenes.manage',
  'layouts.use',
  'layouts.edit',
  'metering.view',
  'connection.manage',
  'settings.edit',
  'themes.edit',
  'profiles.manage',
  'users.manage',
  'logs.view',
] as const
export type Capability = (typeof CAPABILITIES)[number]

const ADMINISTRATORS_ONLY: readonly Capability[] = ['settings.edit', 'profiles.manage', 'users.manage']

export const ROLE_CAPABILITIES: Readonly<Record<Role, readonly Capability[]>> = {
  administrator: CAPABILITIES,
  engineer: CAPABILITIES.filter((capability) => !ADMINISTRATORS_ONLY.includes(capability)),
  musician: ['mix.solo', 'sends.edit', 'layouts.use', 'metering.view'],
}

export type StripScope = 'all' | StripId[]

export interface AccessScope {
  /** The strips whose own parameters the user may change. */
  strips: StripScope
  /** The mixes whose sends the user may change. */
  sendTargets: StripScope
  /** Strips of other kinds are not shown to the user at all. */
  visibleKinds: 'all' | StripKind[]
}

export interface PermissionPolicy {
  role: Role
  /** Added to what the role may do. */
  grant: Capability[]
  /** Taken away; a denial wins over a grant. */
  deny: Capability[]
  scope: AccessScope
}

export interface AccessRequest {
  capability: Capability
  /** The strip whose parameter is touched. */
  strip?: StripId
  /** The mix that the touched send feeds. */
  sendTarget?: StripId
}

export type AccessDecision = { allowed: true } | { allowed: false; reason: string }

/** In force until a profile is loaded, and the policy of a new profile's first user. */
export const ADMIN_POLICY: PermissionPolicy = {
  role: 'administrator',
  grant: [],
  deny: [],
  scope: { strips: 'all', sendTargets: 'all', visibleKinds: 'all' },
}

/** A PIN as it is set: 4 to 12 digits and nothing else. */
export const PIN_PATTERN = /^[0-9]{4,12}$/
export const PIN_MAX = 12

/**
 * Whether somebody with this policy keeps the users of a profile in order. One has to remain. Grants don't count: who
 * manages users by a grant may lose it by a click.
 */
export const isAdministrator = ({ role, deny }: PermissionPolicy): boolean =>
  role === 'administrator' && !deny.includes('users.manage')

export function effectiveCapabilities(policy: PermissionPolicy): ReadonlySet<Capability> {
  const held = new Set([...ROLE_CAPABILITIES[policy.role], ...policy.grant])
  for (const capability of policy.deny) held.delete(capability)
  return held
}

export const hasCapability = (policy: PermissionPolicy, capability: Capability): boolean =>
  effectiveCapabilities(policy).has(capability)

export const hasAllStrips = ({ scope }: PermissionPolicy): boolean =>
  scope.strips === 'all' && scope.visibleKinds === 'all'

/** The console loads its own scenes whole: somebody limited to some strips would replace everybody's mix. */
export const mayLoadConsoleScenes = (policy: PermissionPolicy): boolean =>
  hasCapability(policy, 'scenes.recall') && hasAllStrips(policy)

/** Pass `caps` when you ask for many keys: a scene recall asks for thousands. */
export function evaluateAccess(
  policy: PermissionPolicy,
  { capability, strip, sendTarget }: AccessRequest,
  caps: ReadonlySet<Capability> = effectiveCapabilities(policy),
): AccessDecision {
  const { strips, sendTargets, visibleKinds } = policy.scope
  if (!caps.has(capability)) {
    return refuse(`Role "${policy.role}" lacks capability ${capability}`)
  }
  if (strip && visibleKinds !== 'all' && !visibleKinds.includes(stripKindOf(strip))) {
    return refuse(`Strip kind of ${strip} is not visible to this user`)
  }
  // A send belongs to the mix that it feeds, whichever strip it comes from.
  if (sendTarget) {
    return inScope(sendTargets, sendTarget) ? ALLOWED : refuse(`Sends to ${sendTarget} are outside the user's scope`)
  }
  if (strip && !inScope(strips, strip)) return refuse(`${strip} is outside the user's scope`)
  return ALLOWED
}

export const canWriteParam = (policy: PermissionPolicy, key: ParamKey, caps?: ReadonlySet<Capability>): boolean =>
  evaluateAccess(policy, accessRequestForParam(key), caps).allowed

/** The same for many keys at once: a recall asks for 17,000 while faders wait. */
export function writableBy(policy: PermissionPolicy): (key: ParamKey) => boolean {
  const caps = effectiveCapabilities(policy)
  const isUnlimited =
    CAPABILITIES.every((capability) => caps.has(capability)) &&
    Object.values(policy.scope).every((scope) => scope === 'all')
  return isUnlimited ? () => true : (key) => canWriteParam(policy, key, caps)
}

export function accessRequestForParam(key: ParamKey): AccessRequest {
  const { entity, path } = splitParamKey(key)
  if (entity.startsWith('fx.')) return { capability: 'fx.edit' }
  if (isPreampPath(path) && entity.startsWith('in.')) return { capability: 'preamp.edit' }
  if (entity.startsWith('in.') || entity.startsWith('out.')) return { capability: 'routing.edit' }
  if (entity.startsWith('mgrp.')) return { capability: path === P.mute ? 'mix.mute' : 'dca.edit' }
  if (entity === 'sys') return { capability: firstMatch(SYS_RULES, path) ?? 'settings.edit' }

  const strip = entity as StripId
  const capability = stripKindOf(strip) === 'dca' && path !== P.solo ? 'dca.edit' : capabilityForParamPath(path)
  if (!path.startsWith('send.')) return { capability, strip }
  const [, kind, index] = path.split('.')
  return { capability, strip, sendTarget: `${kind}.${index}` as StripId }
}

/** What changing this parameter of a strip takes. */
export const capabilityForParamPath = (path: ParamPath): Capability => firstMatch(STRIP_RULES, path) ?? 'fx.edit'

/** A path, or with a dot at its end everything below it. */
type PathRule = readonly [paths: readonly string[], capability: Capability]

const SYS_RULES: readonly PathRule[] = [
  [['rta.'], 'metering.view'],
  [['solo.', 'talk.', 'mon.'], 'mix.solo'],
  [['io.', P.mainLink], 'routing.edit'],
]

/** The first rule that fits holds: trim and polarity come before the rest of "input.". */
const STRIP_RULES: readonly PathRule[] = [
  [['send.'], 'sends.edit'],
  [[P.fader], 'mix.fader'],
  [[P.mute], 'mix.mute'],
  [[P.pan, P.width, P.busMono], 'mix.pan'],
  [[P.solo, P.soloSafe], 'mix.solo'],
  [[P.name, P.color, P.icon, P.customLink], 'mix.name'],
  [[P.tags], 'dca.edit'],
  [['preamp.', P.inputTrim, P.inputPolarity], 'preamp.edit'],
  [['input.', 'insert.'], 'routing.edit'],
  [['delay.', 'gate.', 'eq.', 'dyn.', 'filter.', P.procOrder], 'processing.edit'],
]

function firstMatch(rules: readonly PathRule[], path: ParamPath): Capability | undefined {
  for (const [paths, capability] of rules) {
    for (const rule of paths) {
      if (rule.endsWith('.') ? path.startsWith(rule) : path === rule) return capability
    }
  }
  return undefined
}

const ALLOWED: AccessDecision = { allowed: true }
const refuse = (reason: string): AccessDecision => ({ allowed: false, reason })
const inScope = (scope: StripScope, id: StripId) => scope === 'all' || scope.includes(id)
