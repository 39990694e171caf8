import { PlaceholderPage } from '../PlaceholderPage'

export function RtaPage() {
  return <PlaceholderPage title="RTA" />
}

export default RtaPage
