import { PlaceholderPage } from '../PlaceholderPage'

export function ChannelDetailPage() {
  return <PlaceholderPage title="Channel" />
}

export default ChannelDetailPage
