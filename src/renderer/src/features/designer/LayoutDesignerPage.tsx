import { PlaceholderPage } from '../PlaceholderPage'

export function LayoutDesignerPage() {
  return <PlaceholderPage title="Designer" />
}

export default LayoutDesignerPage
