import { PlaceholderPage } from '../PlaceholderPage'

export function MonitorPage() {
  return <PlaceholderPage title="Monitor" />
}

export default MonitorPage
