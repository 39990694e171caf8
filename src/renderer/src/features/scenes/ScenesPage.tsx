import { PlaceholderPage } from '../PlaceholderPage'

export function ScenesPage() {
  return <PlaceholderPage title="Scenes" />
}

export default ScenesPage
