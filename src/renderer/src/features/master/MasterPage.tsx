import { PlaceholderPage } from '../PlaceholderPage'

export function MasterPage() {
  return <PlaceholderPage title="Master" />
}

export default MasterPage
