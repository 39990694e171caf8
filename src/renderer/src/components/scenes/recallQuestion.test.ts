import { expect, test } from 'vitest'
import type { ConnectionState } from '../../../../shared/domain/connection'
import type { SceneSummary } from '../../../../shared/domain/scenes'
import { useLinkedStore } from '../../state/linkedStore'
import { savedElsewhere } from './recallQuestion'

test('a scene of the linked desk says whose it is before it goes to the desk in control', () => {
  const link = (autoConnect: boolean) =>
    useLinkedStore.getState().setState({
      settings: { primaryLabel: 'MONS', label: 'FOH', target: { host: '10.0.0.5', port: 2223 }, autoConnect },
      connection: { status: 'connected', identity: { serial: 'A1' } } as ConnectionState,
    })
  const notes = (consoleSerial: string) => savedElsewhere({ consoleSerial } as SceneSummary)
  link(true)
  expect(notes('A1')).toContain('It was saved at FOH, the other desk.')
  expect(notes('B2')).not.toContain('FOH')
  link(false)
  expect(notes('A1')).not.toContain('FOH')
})
