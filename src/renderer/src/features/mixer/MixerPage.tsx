import { PlaceholderPage } from '../PlaceholderPage'

export function MixerPage() {
  return <PlaceholderPage title="Mixer" />
}

export default MixerPage
