/*
 * Draws the routes as a table with one row for each and turns what is picked there into edits. The
 * table keeps no copy of its own: routes come in through the state, and a change goes out through
 * onEdit as a function that is later given the newest list. A row hands over a whole new route, or
 * asks to be removed, and the table then looks up where that route stands by now. Routes carry no
 * id, so position and content together tell them apart.
 */
import Close from '@mui/icons-material/Close'
import IconButton from '@mui/material/IconButton'
import Table from '@mui/material/Table'
import TableBody from '@mui/material/TableBody'
import TableCell from '@mui/material/TableCell'
import TableHead from '@mui/material/TableHead'
import TableRow from '@mui/material/TableRow'
import Typography from '@mui/material/Typography'
import type { AudioRouterState, RouterRoute, RouterSide } from '../../../../../shared/domain/audioRouter'
import { sameContent } from '../../../../../shared/utils/sameContent'
import { ChoiceField } from '../../../components/controls/ChoiceField'
import { ink } from '../../../theme/ink'
import { RouteLevel } from './RouteLevel'
import { channelsOf, type ShownSide } from './routerSides'

interface RouteTableProps {
  state: AudioRouterState
  /**
   * Both ends under their keys, so that route.from and route.to can look up a name and channel
   * counts directly.
   */
  sides: Record<RouterSide, ShownSide>
  canEdit: boolean
  /**
   * Takes a function and not a finished list, because edits may still be waiting when this one is
   * made. A list built from the drawn rows would undo them.
   */
  onEdit: (change: (routes: RouterRoute[]) => RouterRoute[]) => void
}

/**
 * The table has a fixed layout, so these widths in the heading row hold for the rows below as
 * well, and From takes what is left. The headings are also the keys and have to differ; the empty
 * one stands over the remove buttons.
 */
const COLUMNS = [
  ['From', 'auto'],
  ['Input', 100],
  ['To', '20%'],
  ['Output', 100],
  ['Level', '14%'],
  ['', 60],
] as const

export function RouteTable({ state, sides, canEdit, onEdit }: RouteTableProps) {
  const { routes } = state.settings
  return (
    <Table size="small" aria-label="Routes" sx={{ tableLayout: 'fixed', '& td, & th': { px: 1 } }}>
      <TableHead>
        <TableRow>
          {COLUMNS.map(([heading, width]) => (
            <TableCell key={heading} sx={{ width }}>
              {heading}
            </TableCell>
          ))}
        </TableRow>
      </TableHead>
      <TableBody>
        {routes.map((route, index) => (
          <RouteRow
            // biome-ignore lint/suspicious/noArrayIndexKey: a route is its place in the list
            key={index}
            index={index}
            route={route}
            sides={sides}
            isRunning={state.status === 'running'}
            isDropped={state.dropped?.includes(index) ?? false}
            canEdit={canEdit}
            onChange={(next) =>
              onEdit((before) => {
                // Here before is the list at the time of the edit, not the one that was drawn.
                // With A, B, C drawn and A removed since, B is still shown at 1, but the list is
                // now B, C and placeNow gives 0.
                const place = placeNow(before, route, index)
                // A place of -1 equals no position, so a route that has gone is not brought back
                // and the others stay as they are.
                return before.map((each, at) => (at === place ? next : each))
              })
            }
            onRemove={() =>
              onEdit((before) => {
                // Looked up again for the same reason: filtering by the drawn index could take out
                // the neighbour that has moved up.
                const place = placeNow(before, route, index)
                return before.filter((_, at) => at !== place)
              })
            }
          />
        ))}
      </TableBody>
    </Table>
  )
}

/** The place of a route in the newest list, -1 if it has gone: the table may still show it where it was before. */
const placeNow = (routes: RouterRoute[], route: RouterRoute, shownAt: number): number =>
  sameContent(routes[shownAt], route) ? shownAt : routes.findIndex((each) => sameContent(each, route))

interface RouteRowProps {
  /**
   * Counted from 0, as the position in the routes; it also picks the route's level.
   */
  index: number
  route: RouterRoute
  sides: Record<RouterSide, ShownSide>
  isRunning: boolean
  /**
   * Shown only while the router runs. In other states the row keeps its level bar, even if the
   * route is still listed as dropped.
   */
  isDropped: boolean
  canEdit: boolean
  onChange: (route: RouterRoute) => void
  onRemove: () => void
}

/**
 * Each change copies the drawn route and replaces what was picked. A new From also sets To to the
 * other side, so a route never leads back to where it came from; its channel numbers stay. The
 * channel lists reach at least to the stored channel: with 8 inputs and a stored input of 10, the
 * picker offers 1 to 10.
 */
function RouteRow({ index, route, sides, isRunning, isDropped, canEdit, onChange, onRemove }: RouteRowProps) {
  // Counted from 1 for people: index 0 is read out as Route 1. The pickers hide their labels, so
  // this tells the rows apart for a screen reader.
  const name = `Route ${index + 1}`
  return (
    <TableRow>
      <TableCell>
        <ChoiceField<RouterSide>
          label={`${name} from`}
          hideLabel
          value={route.from}
          choices={[
            { value: 'interface', label: sides.interface.name },
            { value: 'madi', label: sides.madi.name },
          ]}
          onChange={(from) => onChange({ ...route, from, to: from === 'madi' ? 'interface' : 'madi' })}
          disabled={!canEdit}
        />
      </TableCell>
      <TableCell>
        <ChannelPicker
          label={`${name} input`}
          channels={channelsOf(sides[route.from], 'inputs', route.in)}
          value={route.in}
          onChange={(channel) => onChange({ ...route, in: channel })}
          disabled={!canEdit}
        />
      </TableCell>
      <TableCell>{sides[route.to].name}</TableCell>
      <TableCell>
        <ChannelPicker
          label={`${name} output`}
          channels={channelsOf(sides[route.to], 'outputs', route.out)}
          value={route.out}
          onChange={(channel) => onChange({ ...route, out: channel })}
          disabled={!canEdit}
        />
      </TableCell>
      <TableCell>
        {isRunning && isDropped ? (
          <Typography variant="caption" sx={{ color: ink('warning.main') }}>
            Not on this interface
          </Typography>
        ) : (
          <RouteLevel index={index} isRunning={isRunning} />
        )}
      </TableCell>
      <TableCell align="right">
        <IconButton
          aria-label={`Remove route ${index + 1}`}
          disabled={!canEdit}
          onClick={onRemove}
          sx={{ width: 44, height: 44 }}
        >
          <Close />
        </IconButton>
      </TableCell>
    </TableRow>
  )
}

interface ChannelPickerProps {
  label: string
  channels: readonly number[]
  value: number
  onChange: (channel: number) => void
  disabled: boolean
}

/**
 * The values stay numbers and only the labels become text, so the picked channel goes into the
 * route without being parsed.
 */
const ChannelPicker = ({ label, channels, value, onChange, disabled }: ChannelPickerProps) => (
  <ChoiceField
    label={label}
    hideLabel
    value={value}
    choices={channels.map((channel) => ({ value: channel, label: String(channel) }))}
    onChange={onChange}
    width={84}
    disabled={disabled}
  />
)
