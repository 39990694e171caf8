import { PlaceholderPage } from '../PlaceholderPage'

export function LayoutRunnerPage() {
  return <PlaceholderPage title="Layouts" />
}

export default LayoutRunnerPage
