/*
 * Shows the name, version, platform and runtime of the running app and, on the computer, its data
 * folder and the update controls. The facts are asked for once, when the section mounts, and reach
 * the page through `known`, which is undefined both while they load and after a failure. The state
 * of an update comes from a shared store instead: the buttons only send requests, and the text
 * beside them changes when the store does.
 */
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import Skeleton from '@mui/material/Skeleton'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import { useEffect, useState } from 'react'
import type { AppInfo, UpdateStatus } from '../../../../shared/ipc/records'
import { api } from '../../services/api'
import { valueOrNotice } from '../../services/notices'
import { hostNoun, isTablet } from '../../state/tabletMode'
import { useUpdateStore } from '../../state/updateStore'
import { ink } from '../../theme/ink'

/** What this copy is, and whether there is a newer one. */
export function AboutSection() {
  const info = useAppInfo()
  // Both words that stand for missing facts become undefined here, so the lines below need only
  // `?.`. `fact` still looks at `info` itself, to tell a skeleton (loading) from a dash (no value,
  // or an empty one).
  const known = info === 'loading' || info === 'unavailable' ? undefined : info
  const remote = known?.remote
  const fact = (name: string, value: string | undefined) => (
    <Fact>
      <dt>{name}</dt>
      <dd>{info === 'loading' ? <Skeleton width={120} /> : value || '—'}</dd>
    </Fact>
  )
  return (
    <>
      <Typography component="h2" variant="h6">
        {known?.name ?? 'Corvane'}
      </Typography>
      <Typography color="textSecondary">Remote control for the Behringer WING digital mixing console.</Typography>
      <Facts>
        {fact('Version', known?.version)}
        {fact('Platform', known?.platform)}
        {fact('Electron', known?.runtime)}
      </Facts>
      {remote ? (
        <Typography>
          Running on this tablet from Corvane on <b>{remote.macName}</b>. Profiles, scenes and updates are managed on
          the {hostNoun()}.
        </Typography>
      ) : (
        !isTablet() && (
          <>
            <Facts>{fact('Data folder (profiles, scenes, logs)', known?.userDataPath)}</Facts>
            <Updates />
          </>
        )
      )}
    </>
  )
}

function useAppInfo(): AppInfo | 'loading' | 'unavailable' {
  const [info, setInfo] = useState<AppInfo | 'loading' | 'unavailable'>('loading')
  useEffect(() => {
    // Cleared when the section is left, so that an answer that comes late sets no state.
    let shown = true
    // Where no value comes back, 'unavailable' ends the loading: the skeletons give way to dashes
    // instead of staying for good.
    void valueOrNotice(api().app.getInfo(), 'Could not read application info').then(
      (known) => shown && setInfo(known?.value ?? 'unavailable'),
    )
    return () => {
      shown = false
    }
  }, [])
  return info
}

function Updates() {
  const status = useUpdateStore((store) => store.status)
  const { state, latest = '', installError } = status
  // In both states there is a version to install, so the text is coloured and a second button
  // appears. That button makes the same call in either state; only its label differs.
  const isOffered = state === 'available' || state === 'ready'
  return (
    <Row>
      <div style={{ flex: 1 }}>
        <Typography role="status" color={isOffered ? 'primary' : 'textSecondary'}>
          {statusText(status)}
        </Typography>
        {state === 'available' && installError && (
          <Typography variant="body2" sx={{ color: ink('warning.main') }}>
            {installError}
          </Typography>
        )}
      </div>
      <Button
        variant="outlined"
        disabled={state === 'checking'}
        startIcon={state === 'checking' && <CircularProgress size={18} />}
        onClick={() => void api().app.checkForUpdate()}
      >
        Check for updates
      </Button>
      {isOffered && (
        <Button variant="contained" onClick={() => void api().app.openUpdateDownload()}>
          {state === 'ready' ? 'Restart and install' : `Download and install ${latest}`}
        </Button>
      )}
    </Row>
  )
}

/**
 * The switch has no default, so under strict null checks a state added to `UpdateStatus` doesn't
 * compile until it has its text here.
 */
function statusText({ state, current, latest = '', progress = 0, error, url }: UpdateStatus): string {
  switch (state) {
    case 'idle':
      return 'Not checked yet.'
    case 'checking':
      // `new URL` throws on anything but a full address, so `url` must be one; an absent or empty
      // one never gets that far.
      return `Checking ${url ? new URL(url).hostname : 'the update site'}…`
    case 'current':
      return `You have the latest version (${current}).`
    case 'available':
      return `Version ${latest} is available.`
    case 'downloading':
      // `progress` is a share of 1: 0.426 shows as 43%, and a missing one as 0%.
      return `Downloading version ${latest}… ${Math.round(progress * 100)}%`
    case 'ready':
      return `Version ${latest} is ready: it installs when Corvane quits.`
    case 'error':
      return error || 'Could not check for updates.'
  }
}

const Facts = styled('dl')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  gap: theme.spacing(2, 5),
  margin: theme.spacing(3, 0),
}))

/**
 * A long path may break at any character rather than widen the page, and its text can be selected
 * for copying.
 */
const Fact = styled('div')(({ theme }) => ({
  '& dt': { fontSize: 12, color: theme.palette.text.secondary },
  '& dd': { margin: 0, font: '14px/1.6 var(--cv-mono)', overflowWrap: 'anywhere', userSelect: 'text' },
}))

const Row = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(1.5),
}))

export default AboutSection
