import { PlaceholderPage } from '../features/PlaceholderPage'
import { AppThemeProvider } from '../theme/AppThemeProvider'

export function App() {
  return (
    <AppThemeProvider>
      <PlaceholderPage title="Corvane" />
    </AppThemeProvider>
  )
}
