import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import { isAdministrator } from '../../shared/permissions/permissions'
import type { Profile, ProfileExport } from '../../shared/schemas/profile'
import { parseJson } from '../persistence/JsonFileStore'
import { readProfile } from '../persistence/readProfile'

/** Room for a thousand layouts. A larger file is another one, and reading it would hold up the whole show. */
export const PROFILE_FILE_MAX_BYTES = 32 * 1024 * 1024

/** "Show 12/05" would be a file "05" in a folder "Show 12", and Windows refuses the others. */
export const profileFileName = ({ name }: Profile): string =>
  `${name.replaceAll(/[/\\:*?"<>|]/g, '-')}.corvaneprofile.json`

export function profileFileText(profile: Profile, exportedAt: number, appVersion: string): string {
  const contents: ProfileExport = { format: 'corvane-profile', exportedAt, appVersion, profile }
  return JSON.stringify(contents, null, 2)
}

/** Of an exported profile, or of one as it is stored. */
export async function readProfileFile(text: string): Promise<IpcResult<Profile>> {
  let json: Partial<ProfileExport> | null
  try {
    json = parseJson(text) as typeof json
  } catch {
    return fail('VALIDATION', 'The file is not valid JSON')
  }
  const read = await readProfile(json?.format === 'corvane-profile' ? json.profile : json)
  if (!read.success) return fail('VALIDATION', 'The file is not a Corvane profile')
  return hasWayBack(read.data) ? ok(read.data) : NO_WAY_BACK
}

/** Whoever starts a profile in which nobody manages users can never leave it again. */
export const hasWayBack = ({ users }: Profile): boolean => users.some(({ policy }) => isAdministrator(policy))

export const NO_WAY_BACK = fail(
  'VALIDATION',
  'That profile has no administrator who can manage users, so nobody could leave it again',
)
