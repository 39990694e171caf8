/*
 * Tells a paired tablet which computer it works with, and offers to unpair it. Inside the Android
 * companion it also offers to choose another computer.
 */
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { confirm } from '../../../components/controls/confirm'
import { ControlRow, Panel } from '../../../components/controls/Panel'
import { androidApp, forgetThisTablet, hostNoun, remoteInfo } from '../../../state/tabletMode'

/** Where this tablet's Corvane runs, and the ways out of it. */
export function ThisTabletSection() {
  // Without this information there is nothing to describe, so the section renders nothing.
  const info = remoteInfo()
  // Its absence hides only the button for another computer; forgetting works in a plain browser
  // too.
  const companion = androidApp()
  if (!info) return null
  return (
    <Panel title="This tablet">
      <Typography sx={{ mb: 2 }}>
        “{info.deviceName}” runs Corvane from <b>{info.macName}</b>. Shared settings (layouts, users, saved consoles,
        profiles) are changed on the {hostNoun()}; display preferences and the theme are this tablet’s own.
      </Typography>
      <ControlRow sx={{ '& > button': { minHeight: 44 } }}>
        {companion && (
          <Button size="medium" variant="outlined" onClick={() => companion.chooseMac()}>
            Choose another computer
          </Button>
        )}
        <Button size="medium" variant="outlined" color="error" onClick={() => void forget()}>
          Forget this tablet
        </Button>
      </ControlRow>
    </Panel>
  )
}

/**
 * Stands outside the component because it uses none of its state. The pairing is dropped only
 * after the user agrees, since getting back needs approval on the computer.
 */
async function forget() {
  const agreed = await confirm({
    title: 'Forget this tablet',
    message: `Unpair this tablet from the ${hostNoun()}? To use it again, pair it again (the ${hostNoun()} must allow it).`,
    confirmLabel: 'Forget',
    destructive: true,
  })
  if (agreed) forgetThisTablet()
}

export default ThisTabletSection
