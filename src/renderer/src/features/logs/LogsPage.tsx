import { PlaceholderPage } from '../PlaceholderPage'

export function LogsPage() {
  return <PlaceholderPage title="Logs" />
}

export default LogsPage
