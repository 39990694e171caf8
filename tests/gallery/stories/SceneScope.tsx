/*
 * Wraps the controlled scene scope chooser in state and shows it with all sections, with two of
 * them, and disabled with one.
 */
import { useState } from 'react'
import { SceneScopeChooser } from '../../../src/renderer/src/features/scenes/SceneScopeChooser'
import { SCENE_SECTIONS, type SceneSection } from '../../../src/shared/domain/scenes'

function Chooser({ first, disabled = false }: { first: readonly SceneSection[]; disabled?: boolean }) {
  // `first` only seeds the state; a later change of the prop is not followed.
  const [sections, choose] = useState(first)
  return <SceneScopeChooser label="Sections to store" value={sections} onChange={choose} disabled={disabled} />
}

export const stories = {
  All: () => <Chooser first={SCENE_SECTIONS} />,
  Some: () => <Chooser first={['mix', 'fx']} />,
  NotAllowed: () => <Chooser first={['mix']} disabled />,
}
