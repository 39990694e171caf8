/*
 * Lists the layouts of the active profile, each with its number of pages and links to open or edit
 * it. The list is read from the session store, so it follows the profile. Nothing is changed here:
 * every button is a link to another route.
 */
import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { Link } from 'react-router'
import type { LayoutDocument } from '../../../../shared/schemas/layout'
import { useCanDesign } from '../../components/layout/useCanDesign'
import { useSessionStore } from '../../state/sessionStore'
import { RowList, RowText, SectionIntro } from './rows'

/**
 * One array for all reads: a `[]` made inside the selector would be a new one each time, and look
 * like a change where there is none.
 */
const NO_LAYOUTS: readonly LayoutDocument[] = []

/** The surfaces of the profile. Each opens full screen or in the designer. */
export function LayoutsSection() {
  const layouts = useSessionStore(({ profile }) => profile?.layouts ?? NO_LAYOUTS)
  // Without this right the links to the designer and the hint about it are gone, while "Open"
  // stays.
  const mayEdit = useCanDesign()
  return (
    <>
      <SectionIntro text="Custom control pages built in the designer. Open one to use it full screen.">
        {mayEdit && (
          <Button component={Link} to="/designer" variant="contained">
            Open designer
          </Button>
        )}
      </SectionIntro>
      {layouts.length === 0 ? (
        <Alert severity="info">No custom layouts yet.{mayEdit && ' Open the designer to build one.'}</Alert>
      ) : (
        <RowList aria-label="Layouts">
          {layouts.map(({ id, name, pages }) => (
            <li key={id}>
              <RowText name={name}>
                {pages.length} {pages.length === 1 ? 'page' : 'pages'}
              </RowText>
              <Button component={Link} to={`/layouts/${id}`} variant="outlined" aria-label={`Open ${name}`}>
                Open
              </Button>
              {mayEdit && (
                <Button component={Link} to={`/designer/${id}`} aria-label={`Edit ${name}`}>
                  Edit
                </Button>
              )}
            </li>
          ))}
        </RowList>
      )}
    </>
  )
}

export default LayoutsSection
