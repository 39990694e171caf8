/*
 * Gives each panel kind the name that its window title begins with.
 */
import type { PanelKind } from '../../../../shared/ipc/records'

export const PANEL_TITLES: Readonly<Record<PanelKind, string>> = { eq: 'EQ', dyn: 'Compressor', gate: 'Gate' }
