import Alert from '@mui/material/Alert'
import Button from '@mui/material/Button'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { Link } from 'react-router'
import type { LayoutDocument } from '../../../../shared/schemas/layout'
import { useCan } from '../../state/selectors'
import { useSessionStore } from '../../state/sessionStore'

const NO_LAYOUTS: readonly LayoutDocument[] = []

/** The surfaces of the profile. Each opens full screen or in the designer. */
export function LayoutsSection() {
  const layouts = useSessionStore(({ profile }) => profile?.layouts ?? NO_LAYOUTS)
  const mayEdit = useCan({ capability: 'layouts.edit' })
  return (
    <>
      <Line>
        <Typography color="textSecondary" sx={{ flex: 1 }}>
          Custom control pages built in the designer. Open one to use it full screen.
        </Typography>
        {mayEdit && (
          <Button component={Link} to="/designer" size="large" variant="contained">
            Open designer
          </Button>
        )}
      </Line>
      {layouts.length === 0 ? (
        <Alert severity="info">No custom layouts yet.{mayEdit && ' Open the designer to build one.'}</Alert>
      ) : (
        <List aria-label="Layouts">
          {layouts.map(({ id, name, pages }) => (
            <li key={id}>
              <div style={{ flex: 1, minWidth: 0, overflowWrap: 'anywhere' }}>
                <b>{name}</b>
                <Typography variant="body2" color="textSecondary">
                  {pages.length} {pages.length === 1 ? 'page' : 'pages'}
                </Typography>
              </div>
              <Button
                component={Link}
                to={`/layouts/${id}`}
                size="large"
                variant="outlined"
                aria-label={`Open ${name}`}
              >
                Open
              </Button>
              {mayEdit && (
                <Button component={Link} to={`/designer/${id}`} size="large" aria-label={`Edit ${name}`}>
                  Edit
                </Button>
              )}
            </li>
          ))}
        </List>
      )}
    </>
  )
}

const Line = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(2),
  marginBottom: theme.spacing(2),
}))

const List = styled('ul')(({ theme }) => ({
  margin: 0,
  padding: 0,
  listStyle: 'none',
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
  background: theme.palette.background.paper,
  '& > li': { display: 'flex', alignItems: 'center', gap: theme.spacing(1), padding: theme.spacing(1.5, 2) },
  '& > li + li': { borderTop: `1px solid ${theme.palette.divider}` },
}))

export default LayoutsSection
