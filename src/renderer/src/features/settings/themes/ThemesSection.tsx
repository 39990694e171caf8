/*
 * Shows the themes as a list with one marked active, or, while one is being edited, the editor in
 * its place. The list joins the built-in themes with those of the profile held in the session
 * store. Changes are written through profileService.update with a function that builds the next
 * profile from the one it is given, and the code goes on to its success notice only if that call
 * reports success. Duplicating and importing take their new theme from themeFile, which settles
 * its id and name against the list before it is added. Choosing a theme to edit, or making a copy,
 * sets the state that swaps the list for the editor.
 */
import CopyIcon from '@mui/icons-material/ContentCopy'
import DeleteIcon from '@mui/icons-material/DeleteOutlined'
import ExportIcon from '@mui/icons-material/FileDownload'
import Button from '@mui/material/Button'
import Chip from '@mui/material/Chip'
import Radio from '@mui/material/Radio'
import { styled } from '@mui/material/styles'
import { type ChangeEvent, useMemo, useState } from 'react'
import { BUILT_IN_THEMES, DARK_THEME } from '../../../../../shared/defaults/themes'
import type { ThemeDefinition } from '../../../../../shared/schemas/theme'
import { confirm } from '../../../components/controls/confirm'
import { IconAction } from '../../../components/controls/IconAction'
import { mayReplace } from '../../../components/controls/mayReplace'
import { exportFile } from '../../../services/exportFile'
import { notify } from '../../../services/notices'
import { profileService } from '../../../services/profileService'
import { useSessionStore } from '../../../state/sessionStore'
import { RowList, RowText, SectionIntro } from '../rows'
import { ThemeEditor } from './ThemeEditor'
import { Swatches } from './ThemePreview'
import { duplicateTheme, parseThemeJson, themeExportJson, themeFileName } from './themeFile'

/**
 * 262,144 bytes. A file of exactly this size still passes; the test comes before the file's text
 * is read.
 */
const FILE_MAX_BYTES = 256 * 1024
/**
 * One shared empty array, so that the selector gives the same reference each time while there is
 * no profile. A new [] at every call would look like a change and make the list be built again.
 */
const NO_THEMES: readonly ThemeDefinition[] = []

/** The looks of the application: which one is used, and the user's own. */
export function ThemesSection() {
  // Only what the profile itself holds; a built-in theme may be missing here. Use the joined list
  // for display and for name checks, and this one to see what is really saved.
  const stored = useSessionStore(({ profile }) => profile?.themes ?? NO_THEMES)
  // Without a profile the Dark theme counts as active, the same one that takes over when the
  // active theme is deleted.
  const activeId = useSessionStore(({ profile }) => profile?.activeThemeId ?? DARK_THEME.id)
  // Undefined means that the list is shown. The theme kept here is the one the editor was opened
  // with, and save compares against it later.
  const [edited, setEdited] = useState<ThemeDefinition>()
  // A stored theme with a built-in id takes the place of the shipped one, so each built-in id is
  // listed from one source only.
  const listed = useMemo(() => listedThemes(stored), [stored])

  // The id and, if need be, the theme itself go in with one update, so the active id doesn't point
  // at a theme that this change left out of the profile.
  const activate = (theme: ThemeDefinition) =>
    profileService.update((profile) => ({
      ...profile,
      activeThemeId: theme.id,
      // A profile may lack a built-in one.
      themes: profile.themes.some(({ id }) => id === theme.id) ? profile.themes : [...profile.themes, theme],
    }))

  // Appends without looking for a theme of the same id. Callers must bring a free one:
  // duplicateTheme makes a new id, and parseThemeJson replaces an id that is already listed.
  const add = (theme: ThemeDefinition) =>
    profileService.update((profile) => ({ ...profile, themes: [...profile.themes, theme] }))

  // The copy is saved first and then opened in the editor. Cancelling the editor therefore leaves
  // the copy in the list.
  async function duplicate(source: ThemeDefinition) {
    // Names are checked against the joined list, so a copy can't take the name of a built-in theme
    // that the profile lacks.
    const copy = duplicateTheme(source, listed)
    if (!(await add(copy))) return
    setEdited(copy)
    notify('success', `Created “${copy.name}”`)
  }

  async function remove({ id, name }: ThemeDefinition) {
    // Serves the question only. What happens to the active theme is decided again inside the
    // update, from the profile as it is by then.
    const inUse = id === activeId ? ' It is currently active; the Dark theme will be used instead.' : ''
    const agreed = await confirm({
      title: 'Delete theme',
      message: `Delete theme “${name}”?${inUse} This cannot be undone.`,
      confirmLabel: 'Delete',
      destructive: true,
    })
    if (!agreed) return
    // Removing the theme and moving the active id belong in one update. Apart, the profile would
    // for a moment name a theme it no longer has.
    await profileService.update((profile) => ({
      ...profile,
      themes: profile.themes.filter((theme) => theme.id !== id),
      activeThemeId: profile.activeThemeId === id ? DARK_THEME.id : profile.activeThemeId,
    }))
  }

  // Handed to the editor as its save action. It closes the editor only at the very end, so a
  // refusal or a failed update leaves the user's draft on screen.
  async function save(theme: ThemeDefinition): Promise<void> {
    const isTheme = ({ id }: ThemeDefinition) => id === theme.id
    // Passes on the theme as it was when the editor opened and the one stored now, so that the two
    // can be compared before the stored one is overwritten.
    if (!(await mayReplace(edited, stored.find(isTheme), `“${edited?.name}”`))) return
    // An edited theme keeps its place: with b edited, [a, b, c] stays in that order. If b has gone
    // from the profile in the meantime, [a, c] becomes [a, c, b].
    const saved = await profileService.update((profile) => ({
      ...profile,
      themes: profile.themes.some(isTheme)
        ? profile.themes.map((each) => (isTheme(each) ? theme : each))
        : [...profile.themes, theme],
    }))
    if (!saved) return
    notify('success', `Saved theme “${theme.name}”${theme.id === activeId ? ' (applied)' : ''}`)
    setEdited(undefined)
  }

  async function importFile({ target }: ChangeEvent<HTMLInputElement>) {
    // Must be read before the input is cleared, since clearing it empties the file list too.
    const file = target.files?.[0]
    // Cleared, so that the same file can be chosen again.
    target.value = ''
    // No file was chosen, which is no error and gets no notice.
    if (!file) return
    if (file.size > FILE_MAX_BYTES) return notify('error', 'Theme file is too large.')
    // A failed read becomes undefined and not an empty text. An empty file thus goes on to the
    // parser and is reported as invalid JSON, not as unreadable.
    const text = await file.text().catch(() => undefined)
    if (text === undefined) return notify('error', 'Could not read the theme file.')
    // The theme that comes back already has a free id and name, so it can be added as it is.
    const parsed = parseThemeJson(text, listed)
    if ('error' in parsed) return notify('error', parsed.error || 'Import failed')
    if (await add(parsed.theme)) notify('success', `Imported theme “${parsed.theme.name}”`)
  }

  // This early return has to stay below all the hooks, as React needs them called in the same
  // order at every render. The key gives each theme its own editor state, and the theme's own name
  // is left out of the names handed over, so that keeping it is no clash.
  if (edited) {
    return (
      <ThemeEditor
        key={edited.id}
        initial={edited}
        existingNames={listed.filter(({ id }) => id !== edited.id).map(({ name }) => name)}
        onCancel={() => setEdited(undefined)}
        onSave={save}
      />
    )
  }
  // The file input is hidden inside a button drawn as a label, so a click on the button opens the
  // file dialog. Built-in themes offer only export and duplicate; edit and delete appear for the
  // user's own.
  return (
    <>
      <SectionIntro text="Choose the active theme. Built-in themes are read-only — duplicate one to create your own.">
        <Button component="label" variant="outlined">
          Import theme…
          <input type="file" accept="application/json,.json" hidden onChange={(event) => void importFile(event)} />
        </Button>
      </SectionIntro>
      <List aria-label="Themes">
        {listed.map((theme) => (
          <li key={theme.id}>
            <Radio
              checked={theme.id === activeId}
              onChange={() => void activate(theme)}
              slotProps={{ input: { 'aria-label': `Use ${theme.name}` } }}
            />
            <RowText
              name={theme.name}
              badges={
                <>
                  {isBuiltIn(theme.id) && <Chip size="small" variant="outlined" label="Built-in" />}
                  {theme.id === activeId && <Chip size="small" color="success" label="Active" />}
                </>
              }
            >
              {theme.base === 'dark' ? 'Dark' : 'Light'} base
            </RowText>
            <Swatches theme={theme} />
            <Actions>
              <IconAction
                data-once
                icon={<ExportIcon />}
                hint="Export as JSON"
                label={`Export ${theme.name}`}
                onClick={() => void exportFile(themeFileName(theme), themeExportJson(theme))}
              />
              {isBuiltIn(theme.id) ? (
                <Button aria-label={`Duplicate ${theme.name} to edit`} data-once onClick={() => void duplicate(theme)}>
                  Duplicate to edit
                </Button>
              ) : (
                <>
                  <IconAction
                    data-once
                    icon={<CopyIcon />}
                    hint="Duplicate"
                    label={`Duplicate ${theme.name}`}
                    onClick={() => void duplicate(theme)}
                  />
                  <IconAction
                    data-once
                    icon={<DeleteIcon />}
                    hint="Delete"
                    label={`Delete ${theme.name}`}
                    onClick={() => void remove(theme)}
                  />
                  <Button variant="outlined" aria-label={`Edit ${theme.name}`} onClick={() => setEdited(theme)}>
                    Edit
                  </Button>
                </>
              )}
            </Actions>
          </li>
        ))}
      </List>
    </>
  )
}

/**
 * Goes by the id and not by the theme's builtIn flag, so the shipped list alone decides which
 * themes are read-only here.
 */
const isBuiltIn = (id: string) => BUILT_IN_THEMES.some((theme) => theme.id === id)

/** The built-in ones stand first, also for a profile that lacks them. */
const listedThemes = (stored: readonly ThemeDefinition[]): ThemeDefinition[] => [
  ...BUILT_IN_THEMES.map((builtIn) => stored.find(({ id }) => id === builtIn.id) ?? builtIn),
  ...stored.filter(({ id }) => !isBuiltIn(id)),
]

const List = styled(RowList)(({ theme }) => ({
  '& > li': { gap: theme.spacing(1, 2), padding: theme.spacing(0.5, 1) },
}))

const Actions = styled('div')({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'flex-end',
  // As wide with two buttons as with four, so that all themes' colours stand under each other.
  minWidth: 250,
  marginLeft: 'auto',
  '& button': { minWidth: 48, minHeight: 48 },
})

export default ThemesSection
