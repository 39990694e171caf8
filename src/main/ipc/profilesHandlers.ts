/*
 * Stands between the pages and the profiles service, so that profiles go out through
 * `forRenderer`. Calls that answer with a profile pass through `withoutPins`; the others are
 * handed on unchanged. After a save or a change, `withoutKnown` also compares the profile with the
 * one before it.
 */
import { withoutKnown } from '../../shared/domain/sentProfile'
import { type IpcResult, ok } from '../../shared/ipc/results'
import type { Profile } from '../../shared/schemas/profile'
import type { Answer, HandlersOf } from './handlers'

export interface ProfilesDeps {
  profiles: Omit<HandlersOf<'profiles'>, 'getActive' | 'save' | 'onChanged'> & {
    getActive(): Profile
    save(input: unknown): Answer<Profile>
    onChanged(listener: (profile: Profile) => void): void
    /** The profile as pages may see it: without the hashes of its users' PINs. */
    forRenderer(profile: Profile): Profile
  }
}

export function profilesHandlers({ profiles }: ProfilesDeps): HandlersOf<'profiles'> {
  // Awaits the answer first, so it takes a result as well as a promise of one. A failure carries
  // no profile and is returned unchanged.
  async function withoutPins(answer: Answer<Profile>): Promise<IpcResult<Profile>> {
    const result = await answer
    return result.ok ? ok(profiles.forRenderer(result.value)) : result
  }

  return {
    list: () => profiles.list(),
    getActive: () => ok(profiles.forRenderer(profiles.getActive())),
    get: (id) => withoutPins(profiles.get(id)),
    getLayoutsWith: (sceneId) => profiles.getLayoutsWith(sceneId),
    findStartUser: (id, pin) => profiles.findStartUser(id, pin),
    activate: (id, pin) => withoutPins(profiles.activate(id, pin)),
    save: async (sent) => {
      // Read before the save: asked afterwards, the service might already give the saved profile,
      // and there would be nothing to compare with.
      const before = profiles.getActive()
      const saved = await withoutPins(profiles.save(sent))
      return saved.ok ? ok(withoutKnown(saved.value, before)) : saved
    },
    create: (name, copyFromId) => withoutPins(profiles.create(name, copyFromId)),
    delete: (id) => profiles.delete(id),
    importFromFile: () => profiles.importFromFile(),
    exportToFile: (id) => profiles.exportToFile(id),
    switchUser: (userId, pin) => withoutPins(profiles.switchUser(userId, pin)),
    setUserPin: (userId, pin) => withoutPins(profiles.setUserPin(userId, pin)),
    onChanged(emit) {
      // Undefined until the first event, which is therefore compared with nothing. It is replaced
      // only after `emit`, so a later event is compared with the profile of the event before it.
      let before: Profile | undefined
      profiles.onChanged((profile) => {
        emit(withoutKnown(profiles.forRenderer(profile), before))
        before = profile
      })
    },
  }
}
