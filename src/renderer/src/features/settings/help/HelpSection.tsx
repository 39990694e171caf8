/*
 * Draws the set-up guides as a list of panels that open on their own. The guides are plain data;
 * the components here turn them into paragraphs, tables and lists, and one styled wrapper gives
 * those bare tags their look. Text with marked passages goes through a single small component,
 * which makes them bold.
 */
import ExpandIcon from '@mui/icons-material/ExpandMore'
import Accordion from '@mui/material/Accordion'
import AccordionDetails from '@mui/material/AccordionDetails'
import AccordionSummary from '@mui/material/AccordionSummary'
import { styled } from '@mui/material/styles'
import Typography from '@mui/material/Typography'
import type { Guide, RichText, Settings } from './guide'
import { CHANNEL_AND_FX } from './guides/channelAndFx'
import { FOH_MONS } from './guides/fohMons'
import { MADI_RECORDING } from './guides/madiRecording'
import { WAVES_INSERTS } from './guides/wavesInserts'
import { WHAT_IS_WHERE } from './guides/whatIsWhere'

/**
 * Shown in this order. Each id becomes a key and part of two element ids on the page, so no two
 * guides may share one.
 */
const GUIDES: readonly Guide[] = [WHAT_IS_WHERE, CHANNEL_AND_FX, FOH_MONS, WAVES_INSERTS, MADI_RECORDING]

/** How rigs are set up around the console, so that nobody has to work it out twice. */
export function HelpSection() {
  // The content of a closed guide is taken out of the page, and with a timeout of 0 it comes and
  // goes without an animation. The summary's aria-controls has to match the id of the details.
  return (
    <div data-reading>
      <Typography color="textSecondary" sx={{ mb: 2 }}>
        Set-up guides for equipment used with Corvane: the settings that were tested to work.
      </Typography>
      {GUIDES.map((guide) => (
        <Accordion
          key={guide.id}
          disableGutters
          variant="outlined"
          slotProps={{ transition: { unmountOnExit: true, timeout: 0 } }}
        >
          <AccordionSummary
            expandIcon={<ExpandIcon />}
            id={`guide-${guide.id}-title`}
            aria-controls={`guide-${guide.id}`}
          >
            <div>
              <Typography sx={{ fontWeight: 700 }}>{guide.title}</Typography>
              <Typography variant="body2" color="textSecondary">
                {guide.summary}
              </Typography>
            </div>
          </AccordionSummary>
          <AccordionDetails id={`guide-${guide.id}`}>
            <GuideText {...guide} />
          </AccordionDetails>
        </Accordion>
      ))}
    </div>
  )
}

/**
 * The optional parts go with their headings when the guide leaves them out. An empty list is not
 * the same: it would still draw the heading, with nothing under it.
 */
function GuideText({ intro, sections, check, troubleshooting }: Guide) {
  return (
    <Text>
      <p>
        <Rich text={intro} />
      </p>
      {sections.map((section) => (
        <SettingsTable key={section.title} {...section} />
      ))}
      {check && (
        <>
          <h3>Check it works</h3>
          <ul>
            {check.map((item) => (
              <li key={item}>
                <Rich text={item} />
              </li>
            ))}
          </ul>
        </>
      )}
      {troubleshooting && (
        <>
          <h3>If it doesn’t</h3>
          <Rows label="Troubleshooting" rows={troubleshooting} bold />
        </>
      )}
    </Text>
  )
}

/**
 * The notes default to an empty list so that they can be mapped without a check. The title also
 * names the table for screen readers, as the heading stands outside it.
 */
function SettingsTable({ title, where, rows, notes = [] }: Settings) {
  return (
    <>
      <h3>{title}</h3>
      {where && <small>{where}</small>}
      <Rows label={`${title} settings`} rows={rows} />
      {notes.map((note) => (
        <small key={note}>
          <Rich text={note} />
        </small>
      ))}
    </>
  )
}

interface RowsProps {
  label: string
  rows: Settings['rows']
  /** The left column leads. */
  bold?: boolean
}

/**
 * The name in the left column is the key, so it may occur only once in a table.
 */
const Rows = ({ label, rows, bold = false }: RowsProps) => (
  <table aria-label={label} data-bold={bold}>
    <tbody>
      {rows.map(([name, value]) => (
        <tr key={name}>
          <th scope="row">{name}</th>
          <td>
            <Rich text={value} />
          </td>
        </tr>
      ))}
    </tbody>
  </table>
)

/**
 * Splitting at the marks puts the marked runs at the odd places: 'Press **Page Up** now' gives
 * 'Press ', 'Page Up', ' now', and number 1 is bold. A text that begins with a mark gets an empty
 * run first, so the count still holds. A mark without its partner makes the rest bold.
 */
const Rich = ({ text }: { text: RichText }) =>
  // biome-ignore lint/suspicious/noArrayIndexKey: the text never changes
  text.split('**').map((run, at) => (at % 2 === 1 ? <b key={at}>{run}</b> : run))

/**
 * Styles the tags by their names, so the components above need no classes, but a tag not named
 * here keeps its inherited look. The data-bold rule is more specific than the one for th and so
 * wins in tables where the left column leads. Selecting is switched on explicitly so that settings
 * can be copied.
 */
const Text = styled('div')(({ theme }) => ({
  maxWidth: '80ch',
  userSelect: 'text',
  WebkitUserSelect: 'text',
  lineHeight: 1.6,
  '& > p': { marginTop: 0 },
  '& h3': { margin: theme.spacing(3, 0, 0.5), fontSize: 16 },
  '& small': { display: 'block', margin: theme.spacing(0.5, 0), fontSize: 14, color: theme.palette.text.secondary },
  '& ul': { margin: 0, paddingLeft: theme.spacing(2.5) },
  '& table': { width: '100%', margin: theme.spacing(1, 0), borderCollapse: 'collapse' },
  '& th, & td': {
    padding: theme.spacing(0.75, 1),
    borderTop: `1px solid ${theme.palette.divider}`,
    textAlign: 'left',
    verticalAlign: 'top',
  },
  '& th': { width: '38%', fontWeight: 400, color: theme.palette.text.secondary },
  '& [data-bold=true] th': { fontWeight: 700, color: theme.palette.text.primary },
}))

export default HelpSection
