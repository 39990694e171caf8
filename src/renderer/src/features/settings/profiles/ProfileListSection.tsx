import Check from '@mui/icons-material/Check'
import Delete from '@mui/icons-material/DeleteOutlined'
import Export from '@mui/icons-material/FileDownloadOutlined'
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import Typography from '@mui/material/Typography'
import { useCallback, useEffect, useRef, useState } from 'react'
import type { ProfileSummary } from '../../../../../shared/schemas/profile'
import { confirm } from '../../../components/controls/confirm'
import { useWorking } from '../../../components/controls/useWorking'
import { profileService } from '../../../services/profileService'
import { useCan } from '../../../state/selectors'
import { useSessionStore } from '../../../state/sessionStore'
import { formatDateAndTime } from '../../../utils/dateAndTime'
import { RowAction, RowList, RowText, SectionIntro } from '../rows'
import { CreateProfileDialog } from './CreateProfileDialog'
import { profilesFeatureService } from './profilesFeatureService'

/** The profiles on this computer, one of which is in use. */
export function ProfileListSection() {
  const [profiles, refresh] = useProfileList()
  const activeId = useSessionStore(({ profile }) => profile?.id)
  const mayManage = useCan({ capability: 'profiles.manage' })
  // An imported profile brings its own users.
  const mayImport = useCan({ capability: 'users.manage' }) && mayManage
  const [isCreating, setIsCreating] = useState(false)
  const [choosingFile, withFile] = useWorking()

  async function create(name: string, copyFromId?: string) {
    if (!(await profilesFeatureService.create(name, copyFromId))) return
    setIsCreating(false)
    refresh()
  }
  async function importFromFile() {
    if (await profilesFeatureService.importFromFile()) refresh()
  }
  async function remove(profile: ProfileSummary) {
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
        {mayManage && (
          <Button variant="contained" onClick={() => setIsCreating(true)}>
            New profile
          </Button>
        )}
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
              {mayManage && (
                <>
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
                </>
              )}
            </li>
          )
        })}
      </RowList>
      {!mayManage && (
        <Typography variant="body2" color="textSecondary" sx={{ mt: 2 }}>
          Your role cannot create, switch or delete profiles.
        </Typography>
      )}
      {isCreating && (
        <CreateProfileDialog profiles={profiles} onCancel={() => setIsCreating(false)} onCreate={create} />
      )}
    </>
  )
}

/** By name, and read again whenever another profile is active or the active one has another name. */
function useProfileList(): [profiles: readonly ProfileSummary[], refresh: () => void] {
  const activeId = useSessionStore(({ profile }) => profile?.id)
  const activeName = useSessionStore(({ profile }) => profile?.name)
  const [profiles, setProfiles] = useState<readonly ProfileSummary[]>([])
  const latest = useRef(0)

  const refresh = useCallback(async () => {
    latest.current++
    const asked = latest.current
    const listed = await profilesFeatureService.list()
    if (listed && asked === latest.current) setProfiles([...listed].sort((a, b) => a.name.localeCompare(b.name)))
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: these say when the list is out of date
  useEffect(() => {
    void refresh()
    return () => {
      latest.current++
    }
  }, [refresh, activeId, activeName])
  return [profiles, () => void refresh()]
}

async function activate({ id, name }: ProfileSummary) {
  const agreed = await confirm({
    title: 'Switch profile',
    message: `Activate profile “${name}”? Layouts, preferences, themes, users and saved connections will switch. The console itself is not changed.${noWayBack()}`,
    confirmLabel: 'Activate',
  })
  if (agreed) await profileService.activate(id)
}

/** A profile starts as somebody without a PIN, and nobody changes its users from another one. */
function noWayBack(): string {
  const { profile } = useSessionStore.getState()
  return profile?.users.every(({ pinHash }) => pinHash)
    ? ` You can’t come back to “${profile.name}” while all of its users have a PIN: first add one without, such as a guest with no rights.`
    : ''
}

const confirmDeletion = ({ name }: ProfileSummary) =>
  confirm({
    title: 'Delete profile',
    message: `Delete profile “${name}” with all its layouts, themes and users? This cannot be undone. Export it first if you may need it again.`,
    confirmLabel: 'Delete',
    destructive: true,
  })

export default ProfileListSection
