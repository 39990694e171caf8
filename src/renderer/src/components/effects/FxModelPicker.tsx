/*
 * Shows a dialog with the effects that a slot can load, narrowed by a search text and grouped
 * under their families. The search text is the only state; the list is worked out anew from it on
 * each render, first by slot, then by text, then by family. A click hands the effect's code to the
 * caller and does nothing else, so the caller has to close the dialog and decide whether to load.
 */
import Button from '@mui/material/Button'
import Dialog from '@mui/material/Dialog'
import DialogActions from '@mui/material/DialogActions'
import DialogContent from '@mui/material/DialogContent'
import DialogTitle from '@mui/material/DialogTitle'
import { alpha, styled } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { useId, useState } from 'react'
import { fxFamily, modelsForSlot, WING_PREMIUM_SLOTS } from '../../../../shared/fx/catalog'
import { FX_FAMILY_ORDER, type FxModelSpec } from '../../../../shared/fx/records'
import { useDeskLeft } from '../../state/useDeskLeft'
import { ignoreStrayKeys } from '../gestures/ignoreStrayKeys'

interface FxModelPickerProps {
  slot: number
  /** The code of the loaded effect. */
  current: string
  /**
   * Also called for the effect that is already loaded, as its button stays enabled; the caller has
   * to cope with that.
   */
  onPick: (code: string) => void
  /**
   * Serves the Cancel button and the dialog's own ways of closing, and is also handed to
   * useDeskLeft. No choice is reported with it.
   */
  onClose: () => void
}

/** All effects that a slot can load, by family. Create it when it opens, so that its search starts afresh. */
export function FxModelPicker({ slot, current, onPick, onClose }: FxModelPickerProps) {
  // Ties the dialog to its title for screen readers, with an id that stays unique if the component
  // is mounted more than once.
  const titleId = useId()
  const [query, setQuery] = useState('')
  useDeskLeft(onClose)
  // A blank search becomes an empty string, which every text includes, so all models of the slot
  // are shown.
  const wanted = query.trim().toLowerCase()
  // Name and code are searched as one text. The line break between them stops a match across the
  // seam: for a name ending in "e" and a code starting with "P", the search "ep" finds nothing
  // there.
  const found = modelsForSlot(slot).filter(({ name, code }) => `${name}\n${code}`.toLowerCase().includes(wanted))
  return (
    <Dialog open onClose={onClose} maxWidth="md" fullWidth transitionDuration={0} aria-labelledby={titleId}>
      <DialogTitle id={titleId}>Choose effect for FX {slot}</DialogTitle>
      {/* As high with one model as with all, so that nothing jumps while one types. */}
      <DialogContent sx={{ height: '70vh' }}>
        <TextField
          autoFocus
          fullWidth
          type="search"
          placeholder="Search effects"
          value={query}
          onChange={({ target }) => setQuery(target.value)}
          slotProps={{ htmlInput: { 'aria-label': 'Search effects' } }}
          sx={{
            position: 'sticky',
            top: 0,
            zIndex: 1,
            mt: '2px',
            // The field sticks to the top while the models scroll beneath it, so it needs a
            // background of its own to cover them.
            background: ({ palette }) => palette.background.paper,
          }}
        />
        {slot > WING_PREMIUM_SLOTS && (
          <Typography variant="body2" color="textSecondary" sx={{ mt: 1 }}>
            Slots 9–16 run standard effects only; reverbs and delays need a premium slot (1–8).
          </Typography>
        )}
        {FX_FAMILY_ORDER.map((family) => {
          // A family without a match loses its heading too. The families come from the fixed
          // order, so a model whose family is not in that order would not appear.
          const models = found.filter(({ code }) => fxFamily(code) === family)
          return (
            models.length > 0 && (
              <section key={family}>
                <Typography component="h3" variant="overline" color="textSecondary" sx={{ display: 'block', mt: 1.5 }}>
                  {family}
                </Typography>
                <Models>
                  {models.map((model) => (
                    <Model key={model.code} model={model} isCurrent={model.code === current} onPick={onPick} />
                  ))}
                </Models>
              </section>
            )
          )
        })}
      </DialogContent>
      <DialogActions>
        <Button color="inherit" onClick={onClose}>
          Cancel
        </Button>
      </DialogActions>
    </Dialog>
  )
}

interface ModelProps extends Pick<FxModelPickerProps, 'onPick'> {
  model: FxModelSpec
  isCurrent: boolean
}

/**
 * The label replaces the button's content for screen readers, which then announce the name without
 * the description. The pressed state marks the loaded effect and is also what the styles below
 * select on.
 */
const Model = ({ model: { code, name, description }, isCurrent, onPick }: ModelProps) => (
  <button
    type="button"
    aria-label={`Load ${name}`}
    aria-pressed={isCurrent}
    onKeyDown={ignoreStrayKeys}
    onClick={() => onPick(code)}
  >
    <b>{name}</b>
    {description && <small>{description}</small>}
  </button>
)

/**
 * Styles the plain buttons inside it by selector, so a model needs no styled component of its own.
 * Columns are at least 170 pixels wide and share what is left of the row; a description that does
 * not fit is cut with an ellipsis instead of wrapping.
 */
const Models = styled('div')(({ theme: { palette, shape, typography } }) => ({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fill, minmax(170px, 1fr))',
  gap: 6,
  '& button': {
    display: 'flex',
    flexDirection: 'column',
    justifyContent: 'center',
    minHeight: 48,
    padding: '6px 10px',
    border: `1px solid ${palette.divider}`,
    borderRadius: shape.borderRadius,
    background: 'var(--cv-surface-raised)',
    color: palette.text.primary,
    textAlign: 'left',
    font: `14px/1.3 ${typography.fontFamily}`,
    cursor: 'pointer',
  },
  '& button:hover': { borderColor: palette.text.secondary },
  '& button[aria-pressed=true]': {
    borderColor: palette.primary.main,
    background: alpha(palette.primary.main, 0.14),
  },
  '& button:focus-visible': { outline: `2px solid ${palette.primary.main}` },
  '& small': {
    maxWidth: 200,
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
    fontSize: 11,
    color: palette.text.secondary,
  },
}))
