import { PlaceholderPage } from '../PlaceholderPage'

export function DcaPage() {
  return <PlaceholderPage title="DCA" />
}

export default DcaPage
