/*
 * Switches between the inputs and the outputs of the console's routing. The tab is kept in the
 * address, so a link can open either one and a reload stays there. The page works out once whether
 * the user may edit and hands that to the tab shown, while the lists appear when the console's
 * topology is known.
 */
import Alert from '@mui/material/Alert'
import Box from '@mui/material/Box'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import { useSearchParams } from 'react-router'
import { EmptyPage } from '../../components/frame/EmptyPage'
import { useConsoleStore } from '../../state/consoleStore'
import { useCan } from '../../state/selectors'
import { InputsTab } from './InputsTab'
import { OutputsTab } from './OutputsTab'

/** What feeds each strip, and what each output of the console plays. */
export function RoutingPage() {
  const [query, setQuery] = useSearchParams()
  // Anything but "outputs" shows the inputs, also a missing or unknown value. That is why choosing
  // the inputs can simply clear the query.
  const isOutputs = query.get('tab') === 'outputs'
  const mayEdit = useCan({ capability: 'routing.edit' })
  // Reduced to a boolean, so that the page renders again when a topology arrives or goes, not when
  // it merely changes.
  const known = useConsoleStore(({ topology }) => topology !== undefined)
  return (
    <Box data-fits sx={{ height: '100%', display: 'flex', flexDirection: 'column' }}>
      <Tabs
        value={isOutputs ? 'outputs' : 'inputs'}
        onChange={(_, tab) => setQuery(tab === 'outputs' ? { tab } : {}, { replace: true })}
        aria-label="Routing direction"
        sx={{ px: 2, borderBottom: 1, borderColor: 'divider', flexShrink: 0 }}
      >
        <Tab value="inputs" label="Inputs" />
        <Tab value="outputs" label="Outputs" />
      </Tabs>
      {!mayEdit && <Alert severity="info">Your role can view routing but not change it.</Alert>}
      <Box sx={{ flex: 1, minHeight: 0, overflow: 'auto', px: 2 }}>
        {!known ? (
          <EmptyPage>Connect to a console to see its routing.</EmptyPage>
        ) : isOutputs ? (
          <OutputsTab mayEdit={mayEdit} />
        ) : (
          <InputsTab mayEdit={mayEdit} />
        )}
      </Box>
    </Box>
  )
}

export default RoutingPage
