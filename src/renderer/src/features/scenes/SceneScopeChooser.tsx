/*
 * Offers a checkbox for every section of a scene, with buttons for all and none. It keeps no
 * state: the ticked sections come in as a prop, and each click reports a complete new array to the
 * owner, who has to pass it back for the boxes to change. An empty selection is reported like any
 * other, so the owner decides what it means.
 */
import Button from '@mui/material/Button'
import Checkbox from '@mui/material/Checkbox'
import FormControlLabel from '@mui/material/FormControlLabel'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { SCENE_SECTIONS, type SceneSection } from '../../../../shared/domain/scenes'
import { SCENE_SECTION_LABELS } from '../../utils/sceneSections'

interface SceneScopeChooserProps {
  value: readonly SceneSection[]
  onChange: (sections: SceneSection[]) => void
  /** Of the group of checkboxes. */
  label: string
  disabled?: boolean
}

/** Which parts of a console a scene stores, or a recall may touch. */
export function SceneScopeChooser({ value, onChange, label, disabled = false }: SceneScopeChooserProps) {
  // Compared with the length of the selection to say "All sections", which is why no section may
  // be in there twice.
  const total = SCENE_SECTIONS.length

  function toggle(section: SceneSection) {
    // Unticking keeps the order of the rest. Ticking filters the full list instead of appending,
    // so the result follows its order: with sections A, B and C and only C ticked, adding A gives
    // A, C and not C, A.
    if (value.includes(section)) onChange(value.filter((each) => each !== section))
    else onChange(SCENE_SECTIONS.filter((each) => each === section || value.includes(each)))
  }

  // "All" hands out a copy, so that an owner who changes the array leaves the shared list intact.
  return (
    <div>
      <Summary>
        <Typography variant="body2" color="textSecondary" sx={{ flex: 1 }}>
          {value.length === total ? 'All sections' : `${value.length} of ${total} sections`}
        </Typography>
        <Button size="small" disabled={disabled} onClick={() => onChange([...SCENE_SECTIONS])}>
          All
        </Button>
        <Button size="small" disabled={disabled} onClick={() => onChange([])}>
          None
        </Button>
      </Summary>
      <Sections role="group" aria-label={label}>
        {SCENE_SECTIONS.map((section) => (
          <FormControlLabel
            key={section}
            disabled={disabled}
            control={<Checkbox checked={value.includes(section)} onChange={() => toggle(section)} />}
            label={
              <>
                <Typography variant="body2" sx={{ fontWeight: 700 }}>
                  {SCENE_SECTION_LABELS[section].label}
                </Typography>
                <Typography variant="caption" color="textSecondary" component="p">
                  {SCENE_SECTION_LABELS[section].hint}
                </Typography>
              </>
            }
          />
        ))}
      </Sections>
    </div>
  )
}

const Summary = styled('div')({ display: 'flex', alignItems: 'center' })

const Sections = styled('div')(({ theme }) => ({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fill, minmax(180px, 1fr))',
  alignItems: 'start',
  gap: theme.spacing(0.5, 1),
}))
