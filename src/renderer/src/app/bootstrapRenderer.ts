import { type ConnectionState, deskReading, isFirstReading } from '../../../shared/domain/connection'
import { isStripId } from '../../../shared/domain/entities'
import type { ParamChangeBatch, ParamValues } from '../../../shared/domain/params'
import type { IpcResult, Unsubscribe } from '../../../shared/ipc/results'
import { mayLoadConsoleScenes } from '../../../shared/permissions/permissions'
import { forgetOwnPlaces } from '../components/gestures/ownPlaces'
import { takeControlsAway } from '../components/gestures/useHeldPointer'
import { onMetersInSight, setMeterDrawRate } from '../components/meters/meterLoop'
import { itemsLabel } from '../components/pickers/paramItems'
import { api } from '../services/api'
import { connectionService } from '../services/connectionService'
import { logService } from '../services/logService'
import { followDesk, notify, restoreLost, withdrawLost, withdrawOutcome } from '../services/notices'
import { profileService } from '../services/profileService'
import { isLive, useConnectionStore } from '../state/connectionStore'
import { useConsoleStore } from '../state/consoleStore'
import { keepRecalled } from '../state/keepRecalled'
import { restoreWork } from '../state/keptWork'
import { useLayoutEditor } from '../state/layoutStore'
import { useLinkedStore } from '../state/linkedStore'
import { useLogStore } from '../state/logStore'
import { meterStore } from '../state/meterStore'
import { keepLeftmostStrip } from '../state/mixerScroll'
import { openedMeanwhile } from '../state/openedMeanwhile'
import { ownMixOf } from '../state/ownMix'
import { reportedChanges } from '../state/reportedChanges'
import { useSceneStore } from '../state/sceneStore'
import { type SessionStore, signedInAs, useSessionStore } from '../state/sessionStore'
import { useUiStore } from '../state/uiStore'
import { noteSaidMeanwhile } from '../state/unansweredWrites'
import { useUpdateStore } from '../state/updateStore'
import {
  announceDesk,
  announceLate,
  announceLinkedUnread,
  announceLost,
  announceLostOfScene,
  announceNotTaken,
  announceSameDesk,
  announceSilentMeters,
  announceTalkToMains,
  announceUnconfirmed,
  followLost,
  withdrawTalk,
} from './connectionNotices'

const LOG_QUERY = { limit: 500 }

/** Fills the window's stores and keeps them current. Gives what ends it, for a page that starts it again. */
export async function bootstrapRenderer(): Promise<Unsubscribe> {
  const corvane = api()
  const ended = new AbortController()
  const { signal } = ended
  reportedChanges.forget()

  /** Puts an answer in as it arrives: waiting for others would undo what is said meanwhile. */
  async function take<T>(answer: Promise<IpcResult<T>>, put: (value: T) => void): Promise<void> {
    const result = await answer
    if (result.ok && !signal.aborted) put(result.value)
  }
  const readValues = () => take(corvane.params.getSnapshot(), reportedChanges.hydrate)
  const readDescriptors = () => take(corvane.params.getDescriptors(), useConsoleStore.getState().setDescriptors)

  // A page that is not showing has slow timers: what waited goes in the moment it shows.
  document.addEventListener(
    'visibilitychange',
    () => document.visibilityState === 'visible' && reportedChanges.flush(),
    {
      signal,
    },
  )

  let seen: ConnectionState = { status: 'idle' }
  let desk: string | undefined
  /** Whoever switches the desks himself needn't be told which one he works on. */
  let isDeskTold = true
  /** By which load of a scene each desk was set last. The other one has its own: to go there and back loads nothing. */
  const loads = new Map<string | undefined, { localAt: number | undefined; index: number | undefined }>()
  function followConnection(state: ConnectionState): void {
    const { connection } = useConnectionStore.getState()
    useConnectionStore.getState().setConnection(state)
    void connectionService.onState(state)
    if (state.topology) useConsoleStore.getState().setTopology(state.topology)
    const { serial = desk } = state.identity ?? {}
    if (desk && serial && serial !== desk) {
      followDesk(desk, serial)
      isDeskTold = useLinkedStore.getState().swapping
      openedMeanwhile.forget()
    }
    desk = serial
    // Not before the page can be used again: the notice would have gone by then.
    if (!isDeskTold && state.status === 'connected' && !isFirstReading(state)) {
      isDeskTold = true
      announceDesk(state)
    }

    const reconnected = state.status === 'connected' && seen.status !== 'connected'
    // Not one that a lost link has cut short: the computer would name no parameters, and take back a lost MUTE before the
    // window hears that it is lost.
    const readFinished = isLive(state) && seen.sync !== undefined && state.sync === undefined
    seen = state
    isAway ||= !isLive(state)
    // Whoever disconnects it himself may come back next week. A desk that was given up is disconnected again at each attempt.
    if (isLive(connection) && state.status === 'disconnected' && !state.lastError) openedMeanwhile.forget()
    else if (isLive(connection) && !isLive(state)) openedMeanwhile.noteOutage()
    // Without a console nothing that a hand does is heard, and once there is one it holds a control of the time before.
    if (reconnected || (isLive(connection) && !isLive(state))) takeControlsAway()
    if (!reconnected && !readFinished) return
    // What was moved while the link was down never reached the console, and nothing else would say so. First, since whoever
    // has pressed MUTE waits for it.
    void readValues().then(endOutage)
    // Its groups come last.
    if (deskReading(state) === 'complete') setTimeout(openedMeanwhile.look, 500)
    void readDescriptors()
  }

  /** Until the mixer has been read again, its values are those of before. */
  let isAway = true
  function endOutage(): void {
    if (!isAway || useConnectionStore.getState().connection.status !== 'connected') return
    isAway = false
    followLost({ isBack: true })
  }

  /** Whoever signs in may not reach the last one's mixes, nor see the log. Only the answer tells a tablet of its own. */
  async function followUser(session: SessionStore, previous: SessionStore): Promise<void> {
    if (!previous.profile) return
    if (signedInAs(previous) === signedInAs(session)) return leaveLostMix(session)
    clearFaderModes()
    // A pull that should close a microphone would go a quarter of the way.
    useUiStore.getState().setFineMode(false)
    // The next user may not see the other sets.
    useUiStore.getState().setMixerSet('inputs')
    // What the last one has recalled on his own strips alone isn't on: its button would say that all is closed.
    useSceneStore.getState().setLastRecalled(undefined)
    useLogStore.getState().replace([])
    await readLog()
  }

  /** Who may not see it isn't refused it at each sign-in. */
  const readLog = async () => {
    if (!useSessionStore.getState().can({ capability: 'logs.view' })) return
    await take(corvane.logs.query(LOG_QUERY), useLogStore.getState().replace)
  }

  const announced = new Set<string>()
  const announceOnce = (notice: string) => {
    // What is new while this page starts is also in the list that it reads.
    if (!announced.has(notice)) notify('warning', notice)
    announced.add(notice)
  }

  const named = new Set<string>()
  const announceSetAside = (files: readonly string[]) => {
    const unnamed = files.filter((file) => !named.has(file))
    for (const file of unnamed) named.add(file)
    if (unnamed.length > 0) notify('warning', setAsideText(unnamed))
  }

  // Before the first reads: what is said while they run is said only once.
  const stops: Unsubscribe[] = [
    reportedChanges.forget,
    openedMeanwhile.forget,
    corvane.connection.onState(followConnection),
    corvane.params.onChanges(takeInBatch),
    corvane.params.onDescriptorsChanged(() => void readDescriptors()),
    corvane.profiles.onChanged(profileService.hear),
    useSessionStore.subscribe(followUser),
    useSessionStore.subscribe(({ profile }, { profile: before }) => {
      if (profile?.preferences.mixerBankSize !== before?.preferences.mixerBankSize) keepLeftmostStrip()
    }),
    useConsoleStore.subscribe(() => isAway || followLost()),
    useConsoleStore.subscribe(withdrawTalk),
    useSceneStore.subscribe(({ library, lastLoaded }) => {
      if (!library.supported) return
      const load = { localAt: library.localScene?.loadedAt, index: lastLoaded?.index }
      const before = loads.get(desk)
      loads.set(desk, load)
      if (isAway || !before) return
      const { connectedAt = 0 } = useConnectionStore.getState().connection
      // One that had arrived before an outage is named only after it: what was muted meanwhile is open all the same.
      const isLocalLoaded = load.localAt !== before.localAt && (load.localAt ?? Infinity) > connectedAt
      // The console's own one has opened or muted all microphones on purpose. One of this computer may have left some alone.
      if (isLocalLoaded || load.index !== before.index) withdrawLost({ butStrips: load.localAt !== undefined })
    }),
    corvane.library.onState(useSceneStore.getState().setLibrary),
    corvane.scenes.onUnfinished((scene) => {
      useSceneStore.getState().setUnfinished(scene?.missing ? scene : null)
      if (!scene || !mayLoadConsoleScenes(useSessionStore.getState().policy)) return
      withdrawOutcome()
      // What is missing stands beside FINISH SCENE until it is read.
      if (scene.missing > 0) return
      const what = scene.name === undefined ? 'The console was blanked' : `All of “${scene.name}” has arrived`
      if (!scene.left) return notify('success', `${what}.`)
      const strips = itemsLabel(scene.left, useConsoleStore.getState().values)
      notify('warning', `${what}, but for what was set at the console meanwhile: ${strips}.`)
    }),
    corvane.app.onUpdateStatus(useUpdateStore.getState().setStatus),
    corvane.app.onNotice(announceOnce),
    corvane.streamDeck.onRefused((refusal) => {
      // What a key has asked before its next press would pass for a question about the scene after it.
      const { notifications, dismiss } = useUiStore.getState()
      for (const { id, message } of notifications) if (message.startsWith(OF_DECK)) dismiss(id)
      if (typeof refusal === 'object') announceNotTaken([refusal])
      else if (refusal) notify('error', `${OF_DECK}${refusal}`)
    }),
    corvane.app.onNoticeOver((notice) => {
      announced.delete(notice)
      const { notifications, dismiss } = useUiStore.getState()
      for (const { id, message } of notifications) if (message === notice) dismiss(id)
    }),
    corvane.app.onSetAside(announceSetAside),
    corvane.logs.onEntry((entry) => useLogStore.getState().append([entry])),
    corvane.meters.connect((message) => {
      const { setLayout, setFrame } = meterStore.getState()
      if (message.type === 'frame') return setFrame(message.layoutVersion, message.seq, message.values)
      const { silent = false } = message
      announceSilentMeters(meterStore.getState().silent, silent)
      setLayout(message.layout, message.supported, silent)
    }),
    onMetersInSight(corvane.meters.watch),
    followMeterRate(corvane.meters.setRate),
    corvane.emulator.onState(useConnectionStore.getState().setEmulator),
    corvane.linked.onState((linked) => {
      const { state, setState } = useLinkedStore.getState()
      announceLost(state.connection, linked.connection)
      announceLinkedUnread(state.connection, linked.connection, linked.settings.label)
      announceSameDesk(state, linked)
      setState(linked)
    }),
    shareSelectedStrip(),
  ]
  keepUnsavedLayout(signal)
  logPageErrors(signal)

  void take(corvane.linked.getState(), useLinkedStore.getState().setState)
  void take(corvane.scenes.getUnfinished(), useSceneStore.getState().setUnfinished)
  void take(corvane.emulator.getState(), useConnectionStore.getState().setEmulator)
  await Promise.all([
    take(corvane.profiles.getActive(), useSessionStore.getState().setProfile).then(readLog),
    readValues(),
    take(corvane.connection.getState(), (state) => {
      seen = state
      desk = state.identity?.serial
      useConnectionStore.getState().setConnection(state)
    }),
    readDescriptors(),
    take(corvane.library.get(), useSceneStore.getState().setLibrary),
    take(corvane.app.getUpdateStatus(), useUpdateStore.getState().setStatus),
    take(corvane.app.getInfo(), ({ notices, setAsideFiles }) => {
      announceSetAside(setAsideFiles ?? [])
      for (const notice of notices ?? []) announceOnce(notice)
    }),
    restoreWork(),
  ])
  keepRecalled(signal)
  restoreLost()
  endOutage()
  // A tablet loads its page anew during a long one, and has its values from the computer's copy.
  const { status } = useConnectionStore.getState().connection
  if (status === 'reconnecting' || status === 'disconnected') openedMeanwhile.noteOutage()

  return () => {
    ended.abort()
    for (const stop of stops.splice(0)) stop()
  }
}

const OF_DECK = 'Stream Deck: '

function takeInBatch({ origin, changes, replace }: ParamChangeBatch): void {
  if (replace) {
    // They belong to the console that was shown before, unless this is its own offline copy.
    if (origin !== 'cache') {
      clearFaderModes()
      useSceneStore.getState().setLastRecalled(undefined)
    }
    const values: ParamValues = {}
    for (const { key, value } of changes) values[key] = value
    reportedChanges.forget()
    noteSaidMeanwhile((key) => values[key])
    const { hydrate, topology } = useConsoleStore.getState()
    hydrate(values, topology, origin === 'cache')
    return
  }
  if (origin === 'user' || origin === 'console') announceTalkToMains(changes, origin === 'user')
  if (origin === 'late') announceLate(changes)
  if (origin === 'scene' || origin === 'late') {
    reportedChanges.noteScene(changes)
    forgetOwnPlaces()
  }
  if (origin === 'scene') followLost({ byScene: changes })
  if (origin === 'console' && !isLive(useConnectionStore.getState().connection)) announceUnconfirmed(changes)
  if (origin === 'unconfirmed') announceLostOfScene(changes)
  reportedChanges.push(changes)
  // What the console said earlier goes in earlier, and the engineer's own changes show at once.
  if (origin !== 'console') reportedChanges.flush()
}

/** A musician who has been given another mix finds it under his fingers, not the faders of the one that he had. */
function leaveLostMix(session: SessionStore): void {
  const { sofTarget, setSofTarget } = useUiStore.getState()
  const own = ownMixOf(session)
  if (!sofTarget || !own) return
  if (!session.can({ capability: 'sends.edit', sendTarget: sofTarget.strip })) setSofTarget(own)
}

/** The mixer shows the faders again; to a musician his own mix. */
function clearFaderModes(): void {
  const { setSofTarget, setSpill } = useUiStore.getState()
  setSofTarget(ownMixOf(useSessionStore.getState()))
  setSpill(undefined)
}

function setAsideText(files: readonly string[]): string {
  const [what, were] = files.length === 1 ? ['A saved file', 'was'] : [`${files.length} saved files`, 'were']
  return `${what} couldn't be read and ${were} set aside, not deleted: ${files.join(', ')}. They are in the app's data folder (Settings → About).`
}

/** The computer sends meter frames, and the window draws them, as often as the profile says. */
function followMeterRate(ask: (fps: number) => void): Unsubscribe {
  let inForce: number | undefined
  const follow = () => {
    const fps = useSessionStore.getState().profile?.preferences.meterFps
    if (!fps || fps === inForce) return
    inForce = fps
    ask(fps)
    setMeterDrawRate(fps)
  }
  follow()
  return useSessionStore.subscribe(follow)
}

/** All windows of the computer work on the same strip. */
function shareSelectedStrip(): Unsubscribe {
  const { onSelectedStrip, selectStrip } = api().window
  let comesFromElsewhere = false
  const stops = [
    onSelectedStrip((strip) => {
      if (!isStripId(strip)) return
      comesFromElsewhere = true
      try {
        useUiStore.getState().selectStrip(strip)
      } finally {
        comesFromElsewhere = false
      }
    }),
    // Subscribers run before `selectStrip` returns, so a strip from elsewhere is never sent back.
    useUiStore.subscribe(({ selectedStrip }, previous) => {
      if (selectedStrip !== previous.selectedStrip && !comesFromElsewhere) selectStrip(selectedStrip)
    }),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}

/** Holds the window open; the main process then asks whether to discard the changes. */
function keepUnsavedLayout(signal: AbortSignal): void {
  window.addEventListener(
    'beforeunload',
    (event) => {
      if (useLayoutEditor.getState().dirty) event.preventDefault()
    },
    { signal },
  )
}

function logPageErrors(signal: AbortSignal): void {
  window.addEventListener(
    'error',
    ({ message, filename, lineno }) => logService.log('error', 'renderer', message, { source: filename, line: lineno }),
    { signal },
  )
  window.addEventListener('unhandledrejection', ({ reason }) => logService.log('error', 'renderer', String(reason)), {
    signal,
  })
}
