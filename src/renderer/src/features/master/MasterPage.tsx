/*
 * Lays out the main and matrix outputs as fader strips in titled groups, with a selector for the
 * main link above them. The hook useOutputEntries decides which outputs there are, in what order
 * and under which role; the page just splits them into groups. StripScroller works out the fader
 * height and whether the window is low, and hands both down through its render function to the
 * strips.
 */
import Box from '@mui/material/Box'
import { styled } from '@mui/material/styles'
import Tooltip from '@mui/material/Tooltip'
import Typography from '@mui/material/Typography'
import { stripKindOf } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import { ParamSelect } from '../../components/bound/ParamSelect'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { MeteringUnavailableNotice } from '../../components/meters/MeteringUnavailableNotice'
import { StripScroller } from '../../components/strip/StripScroller'
import { useConsoleStore } from '../../state/consoleStore'
import { LOW_WINDOW } from '../../theme/windowSizes'
import { OutputStrip } from './OutputStrip'
import { type OutputEntry, useOutputEntries } from './outputEntries'

/**
 * These are the values given to the selector as its options. What one reads comes from linkText,
 * so a change of wording belongs there and not here.
 */
const LINKS = ['OFF', '2', '2-3', '2-4']
/**
 * "2-4" becomes "Main 1 + 2–4" with an en dash. A string pattern replaces the first hyphen alone,
 * which is enough since no option has two.
 */
const linkText = (link: string) => (link === 'OFF' ? 'Off' : `Main 1 + ${link.replace('-', '–')}`)

/**
 * The role is asked as well as the kind, because a profile may give a bus or a matrix the part of
 * Main LR or Mono: with mtx.1 as Mono, it stands under Mains and mtx.2 under Matrices. The texts
 * must match the roles that outputEntries gives.
 */
const isMain = ({ role, strip }: OutputEntry) => role === 'Main LR' || role === 'Mono' || stripKindOf(strip) === 'main'

export function MasterPage() {
  // Tells an unknown console from a known one with no visible outputs. Both give an empty list,
  // but the user needs a different hint.
  const known = useConsoleStore(({ topology }) => topology !== undefined)
  const entries = useOutputEntries()
  // The second filter negates the first, so an entry lands in just one group and keeps its order
  // there. Empty groups drop out, so no heading stands alone, and with both gone the page falls
  // back to the hint.
  const groups = [
    { title: 'Mains', entries: entries.filter(isMain) },
    { title: 'Matrices', entries: entries.filter((entry) => !isMain(entry)) },
  ].filter((group) => group.entries.length > 0)

  return (
    <Box data-fills sx={{ height: '100%', display: 'flex', flexDirection: 'column' }}>
      <Head>
        <Typography component="h1" variant="h5">
          Master
        </Typography>
        <MeteringUnavailableNotice compact />
        <Box sx={{ flex: 1 }} />
        <Tooltip title="Links Main 1 with Mains 2, 2–3 or 2–4 on the console" describeChild>
          <span>
            <ParamSelect
              param={paramKey('sys', P.mainLink)}
              label="Main link"
              options={LINKS}
              optionLabel={linkText}
              width={160}
            />
          </span>
        </Tooltip>
      </Head>
      {groups.length > 0 ? (
        <StripScroller>
          {({ faderHeight, isLow }) =>
            groups.map(({ title, entries }) => (
              <Group key={title}>
                <h2>{title}</h2>
                <div>
                  {entries.map((entry) => (
                    <OutputStrip key={entry.strip} {...entry} faderHeight={faderHeight} isLow={isLow} />
                  ))}
                </div>
              </Group>
            ))
          }
        </StripScroller>
      ) : (
        <EmptyPage>
          {known
            ? 'No main or matrix outputs are available to your user profile.'
            : 'Connect to a WING console to control the main outputs.'}
        </EmptyPage>
      )}
    </Box>
  )
}

/**
 * In a low window the children without a written role attribute disappear, among them the title,
 * the spacer and the link selector. The implicit role of a heading doesn't count for this
 * selector.
 */
const Head = styled('div')(({ theme }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: theme.spacing(0, 2),
  minHeight: 64,
  padding: theme.spacing(0, 2),
  [LOW_WINDOW]: { minHeight: 0, '& > :not([role])': { display: 'none' } },
}))

/**
 * The title sticks to the left edge while its strips scroll sideways. Stretched to the full width
 * of the section it would have no room to move, hence flex-start.
 */
const Group = styled('section')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  flexShrink: 0,
  marginRight: theme.spacing(2),
  '& > h2': {
    position: 'sticky',
    left: 0,
    alignSelf: 'flex-start',
    margin: 0,
    padding: theme.spacing(0, 1),
    font: `700 12px/24px ${theme.typography.fontFamily}`,
    letterSpacing: 0.8,
    textTransform: 'uppercase',
    color: theme.palette.text.secondary,
  },
  '& > div': { flex: 1, display: 'flex' },
}))

export default MasterPage
