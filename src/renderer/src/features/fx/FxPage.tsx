import { PlaceholderPage } from '../PlaceholderPage'

export function FxPage() {
  return <PlaceholderPage title="FX" />
}

export default FxPage
