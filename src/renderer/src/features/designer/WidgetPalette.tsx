/*
 * Lists the kinds of widget that can be added to a page. The tiles come from the widget registry,
 * so a new entry there appears here without further work. A click reports the type through onAdd;
 * a drag carries the same type as its payload, and whatever accepts the drop has to place the
 * widget.
 */
import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import Tooltip from '@mui/material/Tooltip'
import type { WidgetType } from '../../../../shared/schemas/layout'
import { WIDGET_REGISTRY, widgetDefinition } from '../../components/layout/widgetRegistry'
import { useDragSource } from './dragAndDrop'
import { PALETTE_ITEM, type PaletteDragItem } from './paletteItem'

/**
 * Follows the order of the registry's keys, which is thus the order of the tiles. The cast is
 * needed because Object.keys gives plain strings.
 */
const TYPES = Object.keys(WIDGET_REGISTRY) as WidgetType[]

interface WidgetPaletteProps {
  onAdd: (type: WidgetType) => void
}

/** Every kind of widget: a click adds one, and a drag puts it where it is dropped. */
export const WidgetPalette = ({ onAdd }: WidgetPaletteProps) => (
  <Column aria-label="Widgets">
    <h2>Widgets</h2>
    <div>
      {TYPES.map((type) => (
        <PaletteItem key={type} type={type} onAdd={onAdd} />
      ))}
    </div>
  </Column>
)

/**
 * A component of its own because each tile needs its own drag source, and a hook can't be called
 * inside the palette's map.
 */
function PaletteItem({ type, onAdd }: { type: WidgetType } & WidgetPaletteProps) {
  const { label, description, icon: Icon } = widgetDefinition(type)
  const { ref, dragging } = useDragSource<PaletteDragItem>(PALETTE_ITEM, { widgetType: type })
  return (
    <Tooltip title={`${description} — drag onto the page or click to add`} placement="right">
      <Tile ref={ref} aria-label={`Add ${label}`} data-dragging={dragging} onClick={() => onAdd(type)}>
        <Icon />
        {label}
      </Tile>
    </Tooltip>
  )
}

/**
 * Keeps its width when space is short and scrolls by itself if the tiles don't fit. The 168 px
 * include padding and border.
 */
const Column = styled('aside')(({ theme }) => ({
  flexShrink: 0,
  boxSizing: 'border-box',
  width: 168,
  padding: theme.spacing(1.5),
  overflowY: 'auto',
  background: theme.palette.background.paper,
  borderRight: `1px solid ${theme.palette.divider}`,
  '& h2': {
    margin: theme.spacing(0, 0, 1),
    font: `700 11px/1.4 ${theme.typography.fontFamily}`,
    letterSpacing: 0.8,
    textTransform: 'uppercase',
    color: theme.palette.text.secondary,
  },
  '& > div': { display: 'grid', gridTemplateColumns: '1fr 1fr', gap: theme.spacing(1) },
}))

/**
 * React writes the dragging flag out as the text "true", which the selector relies on to fade the
 * tile. The hover border is limited to devices that can hover, since on touch it could stay after
 * a tap.
 */
const Tile = styled(ButtonBase)(({ theme }) => ({
  flexDirection: 'column',
  gap: 4,
  height: 60,
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: theme.shape.borderRadius,
  background: 'var(--cv-surface-raised)',
  fontFamily: 'inherit',
  fontSize: 12,
  cursor: 'grab',
  '& svg': { fontSize: 20, color: theme.palette.text.secondary },
  '&[data-dragging=true]': { opacity: 0.4 },
  '@media (hover: hover)': { '&:hover': { borderColor: theme.palette.primary.main } },
}))
