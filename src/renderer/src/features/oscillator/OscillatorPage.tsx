import { PlaceholderPage } from '../PlaceholderPage'

export function OscillatorPage() {
  return <PlaceholderPage title="Oscillator" />
}

export default OscillatorPage
