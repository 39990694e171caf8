/*
 * Lists the profiles and lets the user create, import, export, activate and delete them.
 * Activating takes the longest path: confirmActivation reads the full profile and says what will
 * change, then the profile is activated directly or, where all its users have a PIN, by way of the
 * PIN dialog and agreesToStart. The list itself isn’t in the store, so create, import and delete
 * ask for a refresh, while an activation or a save of the active profile triggers one through the
 * store.
 */
import Check from '@mui/icons-material/Check'
import Delete from '@mui/icons-material/DeleteOutlined'
import Export from '@mui/icons-material/FileDownloadOutlined'
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import { useCallback, useEffect, useRef, useState } from 'react'
import type { Profile, ProfileSummary } from '../../../../../shared/schemas/profile'
import { confirm } from '../../../components/controls/confirm'
import { useWorking } from '../../../components/controls/useWorking'
import { api } from '../../../services/api'
import { valueOrNotice } from '../../../services/notices'
import { profileService } from '../../../services/profileService'
import { useCan } from '../../../state/selectors'
import { useSessionStore } from '../../../state/sessionStore'
import { formatDateAndTime } from '../../../utils/dateAndTime'
import { RowAction, RowList, RowText, SectionIntro } from '../rows'
import { ActivationPinDialog } from './ActivationPinDialog'
import { activationNotes, maySwitch, wayBackNote } from './activationNotes'
import { CreateProfileDialog } from './CreateProfileDialog'
import { profilesFeatureService } from './profilesFeatureService'

/** The profiles on this computer, one of which is in use. */
export function ProfileListSection() {
  const [profiles, refresh] = useProfileList()
  const activeId = useSessionStore(({ profile }) => profile?.id)
  // An imported profile brings its own users.
  const mayImport = useCan({ capability: 'users.manage' })
  const [isCreating, setIsCreating] = useState(false)
  // The confirmed profile that waits for a PIN; the dialog is open as long as this is set.
  const [locked, setLocked] = useState<Profile>()
  // Import and all the export buttons share this one state, so while one of them runs the others
  // are disabled.
  const [choosingFile, withFile] = useWorking()

  async function create(name: string, copyFromId?: string) {
    // On failure the dialog stays open with what was typed.
    if (!(await profilesFeatureService.create(name, copyFromId))) return
    setIsCreating(false)
    refresh()
  }
  async function importFromFile() {
    if (await profilesFeatureService.importFromFile()) refresh()
  }
  async function activate(summary: ProfileSummary) {
    const next = await confirmActivation(summary)
    // One user without a PIN is enough to skip the dialog. The users come with the full profile
    // that confirmActivation has read.
    if (next?.users.every(({ pinHash }) => pinHash)) setLocked(next)
    else if (next) await profileService.activate(next.id)
  }
  async function remove(profile: ProfileSummary) {
    // Each step runs only if the one before it succeeded: agreed, removed, read again.
    if ((await confirmDeletion(profile)) && (await profilesFeatureService.remove(profile))) refresh()
  }

  return (
    <>
      <SectionIntro text="A profile holds layouts, preferences, themes, users and saved consoles. Scenes are shared by all profiles.">
        {mayImport && (
          <Button variant="outlined" disabled={choosingFile} onClick={() => void withFile(importFromFile)}>
            Import…
          </Button>
        )}
        <Button variant="contained" onClick={() => setIsCreating(true)}>
          New profile
        </Button>
      </SectionIntro>
      <RowList aria-label="Profiles">
        {profiles.map((profile) => {
          const { id, name, updatedAt } = profile
          const isActive = id === activeId
          return (
            <li key={id}>
              <RowText
                name={name}
                badges={isActive && <Chip size="small" color="success" icon={<Check />} label="Active" />}
              >
                {updatedAt > 0 && `Updated ${formatDateAndTime(updatedAt)}`}
              </RowText>
              <RowAction
                hint="Export to file"
                label={`Export ${name}`}
                icon={<Export />}
                disabled={choosingFile}
                onClick={() => void withFile(() => profilesFeatureService.exportToFile(id))}
              />
              <RowAction
                hint={isActive ? 'The active profile cannot be deleted' : 'Delete'}
                label={`Delete ${name}`}
                icon={<Delete />}
                disabled={isActive}
                onClick={() => void remove(profile)}
              />
              <Button
                variant="outlined"
                aria-label={`Activate ${name}`}
                disabled={isActive}
                onClick={() => void activate(profile)}
                sx={{ width: 116, ml: 1 }}
              >
                {isActive ? 'Active' : 'Activate'}
              </Button>
            </li>
          )
        })}
      </RowList>
      {locked && (
        <ActivationPinDialog
          profileName={locked.name}
          onCancel={() => setLocked(undefined)}
          onSubmit={async (pin) => {
            // Agreement comes first, and a no skips the activation. False covers a PIN that fits
            // nobody, a declined question and a failed activation alike; the dialog then stays
            // open and clears its field.
            const isOpen = (await agreesToStart(locked, pin)) && (await profileService.activate(locked.id, pin))
            if (isOpen) setLocked(undefined)
            return isOpen
          }}
        />
      )}
      {isCreating && (
        <CreateProfileDialog profiles={profiles} onCancel={() => setIsCreating(false)} onCreate={create} />
      )}
    </>
  )
}

/** Read again whenever another profile is active or the active one was saved: its name and time stand in the list. */
function useProfileList(): [profiles: readonly ProfileSummary[], refresh: () => void] {
  const activeId = useSessionStore(({ profile }) => profile?.id)
  const savedAt = useSessionStore(({ profile }) => profile?.updatedAt)
  const [profiles, setProfiles] = useState<readonly ProfileSummary[]>([])
  // Number of the newest request. It is a ref, so that raising it causes no render and refresh()
  // reads the current number after its wait.
  const latest = useRef(0)

  const refresh = useCallback(async () => {
    latest.current++
    const asked = latest.current
    const listed = await profilesFeatureService.list()
    // If requests 1 and 2 overlap and 1 is answered last, 1 no longer equals the latest number and
    // its older list is dropped. A failed request leaves the list as it was.
    if (listed && asked === latest.current) setProfiles(listed)
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: these say when the list is out of date
  useEffect(() => {
    void refresh()
    // Makes answers still under way out of date, on unmount too.
    return () => {
      latest.current++
    }
  }, [refresh, activeId, savedAt])
  return [profiles, () => void refresh()]
}

/** What changes with it is said before. Yields the profile where the engineer agrees. */
async function confirmActivation({ id, name }: ProfileSummary): Promise<Profile | undefined> {
  const { profile: current } = useSessionStore.getState()
  // Both are asked at once. Without the profile there is no switch; without an answer about the
  // tablets the question is still put, and only the notes are built without it.
  const [next, tablets] = await Promise.all([valueOrNotice(api().profiles.get(id)), api().remote.get()])
  if (!current || !next) return undefined
  const notes = activationNotes(current, next.value, tablets.ok ? tablets.value : undefined)
  const agreed = await confirm({
    title: 'Switch profile',
    message: [
      `Activate profile “${name}”? Layouts, preferences, themes, users and saved connections will switch. The console itself is not changed, nor are the Stream Deck’s pages.`,
      ...notes,
    ].join(' '),
    confirmLabel: 'Activate',
  })
  return agreed ? next.value : undefined
}

/** Whose PIN it is shows only now, and once he has started it is too late to say that he can't leave again. */
async function agreesToStart(next: Profile, pin: string): Promise<boolean> {
  const { profile: current } = useSessionStore.getState()
  const found = await valueOrNotice(api().profiles.findStartUser(next.id, pin))
  const start = next.users.find(({ id }) => id === found?.value)
  // A PIN that fits no user yields no start user, and the answer is false before anything is
  // switched.
  if (!current || !start) return false
  // Whoever may switch profiles can come back, so only the others are asked first, with the note
  // on the way back.
  if (maySwitch(start)) return true
  return confirm({ title: 'Switch profile', message: wayBackNote(current, next, start), confirmLabel: 'Activate' })
}

const confirmDeletion = ({ name }: ProfileSummary) =>
  confirm({
    title: 'Delete profile',
    message: `Delete profile “${name}” with all its layouts, themes and users? This cannot be undone. Export it first if you may need it again.`,
    confirmLabel: 'Delete',
    destructive: true,
  })

export default ProfileListSection
