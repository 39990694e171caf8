/*
 * Wraps the calls of profileService so that callers get a plain result and the engineer a notice.
 * valueOrNotice gives undefined for a failure, and each method turns that into undefined or false
 * instead of throwing it on.
 */
import type { Profile, ProfileSummary } from '../../../../../shared/schemas/profile'
import { tellOfExport } from '../../../services/exportFile'
import { notify, valueOrNotice } from '../../../services/notices'
import { profileService } from '../../../services/profileService'

/** What is done with whole profiles, and what the engineer reads of it. */
export const profilesFeatureService = {
  async list(): Promise<readonly ProfileSummary[] | undefined> {
    return (await valueOrNotice(profileService.list(), 'Could not list profiles'))?.value
  },

  async create(name: string, copyFromId?: string): Promise<boolean> {
    const created = await valueOrNotice(profileService.create(name, copyFromId), 'Could not create profile')
    // The name comes from the answer, so the notice tells the one that the profile really got.
    if (created) notify('success', `Created profile “${created.value.name}”`)
    return created !== undefined
  },

  async remove({ id, name }: Pick<Profile, 'id' | 'name'>): Promise<boolean> {
    const removed = await valueOrNotice(profileService.remove(id), 'Could not delete profile')
    if (removed) notify('success', `Deleted profile “${name}”`)
    // Compares the wrapper, not the value in it, so a removal that answers with no value still
    // counts as done.
    return removed !== undefined
  },

  /** False when the engineer chose no file, too. */
  async importFromFile(): Promise<boolean> {
    const imported = (await valueOrNotice(profileService.importFromFile(), 'Import failed'))?.value
    // Three outcomes: something left out gives the warning, an empty list the success below, and
    // an undefined import neither of them. Two entries read “A and B”.
    if (imported?.leftOut.length) {
      const without = imported.leftOut.join(' and ')
      notify(
        'warning',
        `Imported profile “${imported.name}” without ${without}: this version of Corvane can’t take them`,
      )
    } else if (imported) notify('success', `Imported profile “${imported.name}”`)
    return Boolean(imported)
  },

  exportToFile: (id: string): Promise<void> => tellOfExport(profileService.exportToFile(id)),
}
