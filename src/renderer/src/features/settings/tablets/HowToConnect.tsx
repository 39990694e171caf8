/*
 * Shows the steps for opening the app on a tablet, built around one address at a time. The list of
 * addresses comes from the parent, and the only state here is which of them the user picked. That
 * pick decides both the pressed button and the QR code. With one address the choice is left out,
 * and with none a warning takes the place of the code while the general advice stays.
 */
import Alert from '@mui/material/Alert'
import { styled } from '@mui/material/styles'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { hostNoun } from '../../../state/tabletMode'
import { QrAddress } from './QrAddress'

/** Once people can get it. */
const HAS_ANDROID_APP: boolean = false

/** What to do on a tablet. These are the computer's addresses on all its networks. */
export function HowToConnect({ addresses }: { addresses: readonly string[] }) {
  // Holds a pick only after a click. Because it is looked up in the present list, a picked address
  // that has since gone gives way to the first one, and an empty list gives undefined.
  const [chosen, setChosen] = useState<string>()
  // One code at a time: two side by side are hard to scan, and look like one for each desk.
  const shown = addresses.find((address) => address === chosen) ?? addresses[0]
  // A button shows its address without the leading scheme, but its value stays the full address
  // that goes into the code. Clicking the pressed button of an exclusive group reports null, which
  // is ignored so that one address stays chosen.
  const host = hostNoun()
  return (
    <Steps>
      <Typography>On the tablet, open this address in Safari or Chrome, or scan the code with its camera:</Typography>
      {addresses.length > 1 && (
        <>
          <Typography variant="body2" color="textSecondary">
            This {host} has {addresses.length} network addresses (for example Wi-Fi and a cable). They all open the same
            Corvane: choose the one on the tablet’s network.
          </Typography>
          <Choice
            exclusive
            value={shown}
            onChange={(_, address: string | null) => address && setChosen(address)}
            aria-label="Address to show"
          >
            {addresses.map((address) => (
              <ToggleButton key={address} value={address}>
                {address.replace(/^\w+:\/\//, '')}
              </ToggleButton>
            ))}
          </Choice>
        </>
      )}
      {!shown && <Alert severity="warning">This {host} isn’t on a network, so tablets can’t reach it.</Alert>}
      <div>
        {shown && <QrAddress address={shown} />}
        <ul>
          <li>The tablet must be on the same network as this {host}.</li>
          <li>The first time, the tablet shows a code and this {host} asks you to allow it.</li>
          {HAS_ANDROID_APP && (
            <li>
              Android: the <b>Corvane app</b> finds this {host} by itself, runs full screen and keeps the screen on.
            </li>
          )}
          <li>
            To open it like an app in a browser: Safari’s Share → <b>Add to Home Screen</b> (iPad), or Chrome’s menu →{' '}
            <b>Add to Home screen</b> (Android).
          </li>
          <li>If macOS asks whether Corvane may accept incoming network connections, choose Allow.</li>
          <li>Set the tablet’s Auto-Lock (screen sleep) to Never for a show: the browser can’t keep the screen on.</li>
        </ul>
      </div>
    </Steps>
  )
}

/**
 * The last div is the row of code and list. It is found by position, and the address buttons and
 * the warning are divs too, so a new div after the row would take its layout. The list drops below
 * the code when 340px no longer fit beside it.
 */
const Steps = styled('div')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'flex-start',
  gap: theme.spacing(1.5),
  '& > div:last-of-type': { display: 'flex', flexWrap: 'wrap', gap: theme.spacing(2, 4) },
  '& ul': {
    flex: '1 1 340px',
    margin: 0,
    paddingLeft: 20,
    fontSize: 14,
    lineHeight: 1.5,
    color: theme.palette.text.secondary,
  },
  '& li + li': { marginTop: theme.spacing(1) },
  '& li b': { color: theme.palette.text.primary },
}))

/**
 * The doubled && outweighs the group's own rules, which join buttons by removing margins, borders
 * and corners. Here they stand apart so that they can wrap onto several rows.
 */
const Choice = styled(ToggleButtonGroup)(({ theme }) => ({
  flexWrap: 'wrap',
  gap: theme.spacing(1),
  '&& button': {
    minHeight: 44,
    margin: 0,
    padding: theme.spacing(0, 1.5),
    border: `1px solid ${theme.palette.divider}`,
    borderRadius: theme.shape.borderRadius,
    font: '14px var(--cv-mono)',
    textTransform: 'none',
    '&[aria-pressed=true]': { borderColor: theme.palette.primary.main, color: theme.palette.text.primary },
  },
}))
