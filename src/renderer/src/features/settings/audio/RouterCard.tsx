/*
 * Shows the audio router's state and lets the user start it, stop it and change its settings. What
 * is drawn comes from the state passed in, while changes go through one queue that stores them in
 * turn, each built on the result of the one before. Start and stop bypass that queue and call the
 * router directly. The card also keeps the level feed open for the bars in the table, without
 * reading the levels itself.
 */
import Refresh from '@mui/icons-material/Refresh'
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Chip, { type ChipProps } from '@mui/material/Chip'
import FormControlLabel from '@mui/material/FormControlLabel'
import Paper from '@mui/material/Paper'
import Switch from '@mui/material/Switch'
import Typography from '@mui/material/Typography'
import { useEffect, useRef } from 'react'
import {
  type AudioRouterSettings,
  type AudioRouterState,
  DEFAULT_ROUTES,
  isRouting,
  ROUTER_BUFFERS,
  ROUTER_MAX_ROUTES,
  type RouterRoute,
  type RouterStatus,
} from '../../../../../shared/domain/audioRouter'
import { ChoiceField } from '../../../components/controls/ChoiceField'
import { IconAction } from '../../../components/controls/IconAction'
import { useWorking } from '../../../components/controls/useWorking'
import { api } from '../../../services/api'
import { valueOrNotice } from '../../../services/notices'
import { DevicePicker } from './DevicePicker'
import { RouteTable } from './RouteTable'
import { useRouterLevels } from './routerLevels'
import { routerSides } from './routerSides'

/**
 * The type asks for an entry for each status, so a new one cannot be forgotten here. An entry is
 * spread onto the Chip as it is, so its keys have to be names of Chip props.
 */
const STATUS_CHIPS: Readonly<Record<RouterStatus, { label: string; color: NonNullable<ChipProps['color']> }>> = {
  unavailable: { label: 'Not available', color: 'default' },
  stopped: { label: 'Stopped', color: 'default' },
  starting: { label: 'Starting…', color: 'warning' },
  running: { label: 'Running', color: 'success' },
  error: { label: 'Not running', color: 'error' },
}

/**
 * Used only when a route is added to an empty list, where there is no last one to count on from.
 */
const FIRST_ROUTE: RouterRoute = { from: 'interface', in: 1, to: 'madi', out: 1 }

/**
 * The figures appear only while the router runs and the latency is known; without a rate just the
 * kHz part is left out, and 48000 reads as 48 kHz. A picked device is stored with both uid and
 * name, since routerSides looks it up by the two and still shows the name when the device is not
 * there.
 */
export function RouterCard({ state, canEdit }: { state: AudioRouterState; canEdit: boolean }) {
  // Subscribed once for the whole card, not per row. The hook only writes to the level store, so
  // new peaks don't make the card and its table draw again.
  useRouterLevels()
  const { settings, devices, status } = state
  // Start stays disabled until both sides have a device that was found; a saved name alone is not
  // enough.
  const sides = routerSides(state)
  const edit = useEdits(settings)
  const [starting, work] = useWorking()
  // For values that don't depend on what is stored, such as a buffer size. Only the named fields
  // are replaced.
  const save = (change: Partial<AudioRouterSettings>) => edit(() => change)
  // For changes that need the present list. The function runs when its turn in the queue comes, so
  // it gets the newest routes and not those of this render.
  const editRoutes = (change: (routes: RouterRoute[]) => RouterRoute[]) =>
    edit(({ routes }) => ({ routes: change(routes) }))

  return (
    <Paper variant="outlined" sx={{ p: 2, display: 'flex', flexDirection: 'column', gap: 2 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 2, minHeight: 44 }}>
        <Typography component="h2" variant="subtitle1" sx={{ fontWeight: 700 }}>
          Audio router
        </Typography>
        <Chip size="small" {...STATUS_CHIPS[status]} />
        {status === 'running' && state.latencyMs !== undefined && (
          <Typography variant="body2" sx={{ fontFamily: 'var(--cv-mono)' }}>
            {state.rate ? `${state.rate / 1000} kHz · ` : ''}
            {`${state.buffer} samples · about ${state.latencyMs} ms through the Mac`}
          </Typography>
        )}
        <Box sx={{ ml: 'auto' }}>
          {isRouting(state) ? (
            // Not the same button: the second half of a double click would stop what the first one started.
            <Button
              size="medium"
              key="stop"
              variant="outlined"
              disabled={!canEdit}
              onClick={() => void api().audioRouter.stop()}
              sx={{ minHeight: 44 }}
            >
              Stop
            </Button>
          ) : (
            <Button
              size="medium"
              key="start"
              variant="contained"
              disabled={!canEdit || starting || !sides.interface.device || !sides.madi.device}
              onClick={() => void work(() => api().audioRouter.start())}
              sx={{ minHeight: 44 }}
            >
              Start
            </Button>
          )}
        </Box>
      </Box>
      <Typography variant="body2" sx={{ color: 'text.secondary' }}>
        Passes audio between two interfaces on this Mac without a DAW, e.g. a Scarlett’s inputs to the MADI interface
        (into the WING) and a WING mix back to the Scarlett. The MADI interface is the clock; the other follows it. Good
        for playback, line sources and recording; live vocals and in-ears want a path with less delay.
      </Typography>
      <Trouble state={state} />
      <Box
        sx={{
          display: 'grid',
          gridTemplateColumns: { xs: 'minmax(0, 1fr)', md: 'repeat(2, minmax(0, 1fr)) 180px 44px' },
          gap: 2,
        }}
      >
        <DevicePicker
          label="Interface (e.g. Scarlett)"
          devices={devices}
          side={sides.interface}
          onPick={({ uid, name }) => save({ interfaceUid: uid, interfaceName: name })}
          disabled={!canEdit}
        />
        <DevicePicker
          label="MADI interface (clock)"
          devices={devices}
          side={sides.madi}
          onPick={({ uid, name }) => save({ madiUid: uid, madiName: name })}
          disabled={!canEdit}
        />
        <ChoiceField
          label="Buffer"
          value={settings.buffer}
          choices={ROUTER_BUFFERS.map((size) => ({ value: size, label: `${size} samples` }))}
          onChange={(buffer) => save({ buffer })}
          helperText="Smaller: less delay"
          disabled={!canEdit}
        />
        <IconAction
          label="Look for interfaces again"
          icon={<Refresh />}
          onClick={() => void api().audioRouter.refreshDevices()}
        />
      </Box>
      <RouteTable state={state} sides={sides} canEdit={canEdit} onEdit={editRoutes} />
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1 }}>
        <Button
          size="medium"
          disabled={!canEdit || settings.routes.length >= ROUTER_MAX_ROUTES}
          onClick={() => editRoutes(withOneMore)}
        >
          Add route
        </Button>
        <Button size="medium" disabled={!canEdit} onClick={() => save({ routes: [...DEFAULT_ROUTES] })}>
          Default routes
        </Button>
        <FormControlLabel
          label="Start when Corvane opens"
          control={
            <Switch checked={settings.autoStart} disabled={!canEdit} onChange={(_, autoStart) => save({ autoStart })} />
          }
          sx={{ ml: 'auto' }}
        />
      </Box>
    </Paper>
  )
}

/** Each edit is made to what the one before it has left: a second click may come before the first one is stored. */
function useEdits(settings: AudioRouterSettings) {
  // The settings that the next edit starts from. A ref, because a queued edit has to see the
  // newest value and not the one of the render in which it was made.
  const latest = useRef(settings)
  // The end of the chain of saves. It starts out resolved, so the first edit doesn't have to wait
  // for anything.
  const queue = useRef<Promise<void>>(Promise.resolve())
  // Takes over settings that arrive from outside these edits too; otherwise the next save would
  // write old values back over them.
  useEffect(() => {
    latest.current = settings
  }, [settings])
  return (change: (before: AudioRouterSettings) => Partial<AudioRouterSettings>) => {
    // Every edit hangs itself behind the one before, so two saves from here never overlap.
    queue.current = queue.current.then(async () => {
      // Read inside the queued step on purpose. With 2 routes and two quick clicks on Add route,
      // the first save leaves 3 and the second makes 4 of them; read at the click, both would have
      // started from 2.
      const before = latest.current
      const saved = await valueOrNotice(api().audioRouter.save({ ...before, ...change(before) }))
      // Goes on from the settings that the save gave back, not from those sent. Without a result
      // the old ones stay, and the next edit doesn't build on a change that wasn't stored.
      if (saved) latest.current = saved.value.settings
    })
  }
}

/** The next pair of channels. */
function withOneMore(routes: RouterRoute[]): RouterRoute[] {
  const last = routes.at(-1)
  // Keeps the direction of the last route and moves both channels up by one: input 3 to output 5
  // is followed by input 4 to output 6.
  return [...routes, last ? { ...last, in: last.in + 1, out: last.out + 1 } : FIRST_ROUTE]
}

/**
 * A warning counts only while running and an error only in the error status, so a text left in the
 * state doesn't show at the wrong time. An empty text shows nothing either.
 */
function Trouble({ state: { status, warning, error } }: { state: AudioRouterState }) {
  const text = status === 'running' ? warning : status === 'error' ? error : undefined
  return text ? <Alert severity="warning">{text}</Alert> : null
}
