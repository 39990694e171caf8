/*
 * Sums up in one line which sections a recall may change, and unfolds a chooser to alter them. The
 * selection belongs to the parent: it comes in as a prop, and each change goes back through the
 * callback. Only whether the chooser is open is kept here.
 */
import ShieldIcon from '@mui/icons-material/Shield'
import Button from '@mui/material/Button'
import Paper from '@mui/material/Paper'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { SCENE_SECTIONS, type SceneSection } from '../../../../shared/domain/scenes'
import { InputNamesNote } from '../../components/scenes/InputNamesNote'
import { ink } from '../../theme/ink'
import { sectionNames } from '../../utils/sceneSections'
import { SceneScopeChooser } from './SceneScopeChooser'

interface RecallSafesProps {
  sections: readonly SceneSection[]
  onChange: (sections: readonly SceneSection[]) => void
}

/** What a recall from this page may touch. */
export function RecallSafes({ sections, onChange }: RecallSafesProps) {
  // Hiding the chooser unmounts it, but loses nothing, since the selection lives in the parent.
  const [open, setOpen] = useState(false)
  // Only the counts are compared, so the selection must not hold a section twice. An empty one
  // counts as active too, which gives "Nothing selected" the warning colour as well.
  const active = sections.length < SCENE_SECTIONS.length
  return (
    <Paper variant="outlined" sx={{ p: 1.5 }}>
      <Head>
        <ShieldIcon color={active ? 'warning' : 'disabled'} />
        <div style={{ flex: 1, minWidth: 0 }}>
          <Typography variant="subtitle2" component="h2">
            What a recall changes
          </Typography>
          <Typography variant="caption" component="p" sx={{ color: active ? ink('warning.main') : 'text.secondary' }}>
            {!active
              ? 'Recalling all sections stored in the scene'
              : sections.length === 0
                ? 'Nothing selected — recall disabled'
                : `Recalling only: ${sectionNames(sections)} — from here, while this page is open`}
          </Typography>
        </div>
        <Button size="medium" onClick={() => setOpen(!open)} aria-expanded={open}>
          {open ? 'Hide' : 'Choose'}
        </Button>
      </Head>
      {open && (
        <>
          <SceneScopeChooser value={sections} onChange={onChange} label="Sections to recall" />
          <InputNamesNote sections={sections} />
        </>
      )}
    </Paper>
  )
}

const Head = styled('div')(({ theme }) => ({ display: 'flex', alignItems: 'center', gap: theme.spacing(1.5) }))
