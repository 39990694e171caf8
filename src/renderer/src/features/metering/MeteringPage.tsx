import { PlaceholderPage } from '../PlaceholderPage'

export function MeteringPage() {
  return <PlaceholderPage title="Meters" />
}

export default MeteringPage
