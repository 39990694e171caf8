import type { ReactNode } from 'react'
import type { Root } from 'react-dom/client'

/** A page without a bridge was served to a tablet. It is shown once the tablet is paired and signed in. */
export async function startRemote(root: Root, _renderApp: () => Promise<ReactNode>): Promise<void> {
  root.render(<p style={{ color: '#e8ecf1', padding: 24 }}>Open Corvane on the computer.</p>)
}
