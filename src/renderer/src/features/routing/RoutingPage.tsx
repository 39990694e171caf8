import { PlaceholderPage } from '../PlaceholderPage'

export function RoutingPage() {
  return <PlaceholderPage title="Routing" />
}

export default RoutingPage
