import { PlaceholderPage } from '../PlaceholderPage'

export function AiPage() {
  return <PlaceholderPage title="AI" />
}

export default AiPage
