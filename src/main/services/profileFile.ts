import { z } from 'zod'
import { fail, type IpcResult, ok } from '../../shared/ipc/results'
import { type Profile, type ProfileExport, profileExportSchema, profileSchema } from '../../shared/schemas/profile'
import { parseJson } from '../persistence/JsonFileStore'

/** "Show 12/05" would be a file "05" in a folder "Show 12", and Windows refuses the others. */
export const profileFileName = ({ name }: Profile): string =>
  `${name.replaceAll(/[/\\:*?"<>|]/g, '-')}.corvaneprofile.json`

export function profileFileText(profile: Profile, exportedAt: number, appVersion: string): string {
  const contents: ProfileExport = { format: 'corvane-profile', exportedAt, appVersion, profile }
  return JSON.stringify(contents, null, 2)
}

const importSchema = z.union([profileExportSchema.transform(({ profile }) => profile), profileSchema])

export function readProfileFile(text: string): IpcResult<Profile> {
  let json: unknown
  try {
    json = parseJson(text)
  } catch {
    return fail('VALIDATION', 'The file is not valid JSON')
  }
  const read = importSchema.safeParse(json)
  return read.success ? ok(read.data) : fail('VALIDATION', 'The file is not a Corvane profile')
}
