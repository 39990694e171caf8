import { PlaceholderPage } from '../PlaceholderPage'

export function GroupsPage() {
  return <PlaceholderPage title="Groups" />
}

export default GroupsPage
