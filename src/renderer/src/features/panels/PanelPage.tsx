import { PlaceholderPage } from '../PlaceholderPage'

export function PanelPage() {
  return <PlaceholderPage title="Panel" />
}

export default PanelPage
