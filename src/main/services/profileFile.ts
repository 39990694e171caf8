import { constants } from 'node:buffer'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import { isAdministrator } from '../../shared/permissions/permissions'
import type { Profile, ProfileExport } from '../../shared/schemas/profile'
import { issuesText, parseJson } from '../persistence/JsonFileStore'
import { readProfile } from '../persistence/readProfile'
import { isPinHash } from './pinHash'

/** The longest text that there can be: whatever was exported, with all its pictures, may be somebody's only copy. */
export const PROFILE_FILE_MAX_BYTES = constants.MAX_STRING_LENGTH

/** "Show 12/05" would be a file "05" in a folder "Show 12", and Windows refuses the others. */
export const profileFileName = ({ name }: Profile): string =>
  `${name.replaceAll(/[/\\:*?"<>|]/g, '-')}.corvaneprofile.json`

export function profileFileText(profile: Profile, exportedAt: number, appVersion: string): string {
  const contents: ProfileExport = { format: 'corvane-profile', exportedAt, appVersion, profile }
  return JSON.stringify(contents, null, 2)
}

const SMALL_FILE = 1024 * 1024
const HEAD = 4096
const LIST_MAX = 10_000

const NO_PROFILE = fail('VALIDATION', 'The file is not a Corvane profile')

/** Of an exported profile, or of one as it is stored. */
export async function readProfileFile(text: string): Promise<IpcResult<{ profile: Profile; leftOut: string[] }>> {
  // Parsing a large file takes half a second, in which all faders stand still: first a look at how it begins.
  if (text.length > SMALL_FILE && !/"corvane-profile"|"connections"/.test(text.slice(0, HEAD))) return NO_PROFILE
  let json: Partial<ProfileExport> | null
  try {
    json = parseJson(text) as typeof json
  } catch {
    return fail('VALIDATION', 'The file is not valid JSON')
  }
  const stored = json?.format === 'corvane-profile' ? json.profile : json
  // Each wrong entry of a list becomes an issue, and a million of them is more than the schema can hold.
  const isEndless = Object.values(stored ?? {}).some((part) => Array.isArray(part) && part.length > LIST_MAX)
  const read = isEndless ? undefined : await readProfile(stored)
  if (read?.success === false && json?.format === 'corvane-profile')
    return fail('VALIDATION', `The profile can’t be read: ${issuesText(read.error.issues.slice(0, 1))}`)
  if (!read?.success) return NO_PROFILE
  if (!hasWayBack(read.data)) return NO_WAY_BACK
  return ok({ profile: read.data, leftOut: leftOutOf(stored as Profile, read.data) })
}

/** Whoever starts a profile in which nobody can sign in to manage users can never leave it again. */
export const hasWayBack = ({ users }: Profile): boolean =>
  users.some(({ policy, pinHash }) => isAdministrator(policy) && (pinHash === undefined || isPinHash(pinHash)))

export const NO_WAY_BACK = fail(
  'VALIDATION',
  'That profile has no administrator who can sign in and manage users, so nobody could leave it again',
)

const leftOutOf = (stored: Profile, read: Profile): string[] =>
  [
    { what: 'layout control', count: controlsIn(stored) - controlsIn(read) },
    { what: 'mixer button', count: (stored.mixerButtons?.length ?? 0) - read.mixerButtons.length },
  ]
    .filter(({ count }) => count > 0)
    .map(({ what, count }) => `${count} ${what}${count === 1 ? '' : 's'}`)

const controlsIn = ({ layouts }: Profile): number =>
  layouts.flatMap(({ pages }) => pages).reduce((sum, { widgets }) => sum + widgets.length, 0)
