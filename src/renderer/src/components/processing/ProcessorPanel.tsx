import Alert from '@mui/material/Alert'
import { styled, useTheme } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { type StripId, stripDefaultLabel } from '../../../../shared/domain/entities'
import { P, type ParamPath, paramKey } from '../../../../shared/domain/params'
import type { ProcessorSection } from '../../../../shared/fx/records'
import { SMALL_WINDOW } from '../../theme/windowSizes'
import { OptionalToggle } from '../bound/OptionalToggle'
import { Panel } from '../controls/Panel'
import { ProcessorModelParams } from '../panel/ProcessorModelParams'
import { ProcessorModelSelect } from '../panel/ProcessorModelSelect'

const SECTIONS = {
  gate: { title: 'Gate', on: P.gateOn, name: 'gate' },
  eq: { title: 'Equaliser', on: P.eqOn, name: 'EQ' },
  dyn: { title: 'Compressor', on: P.dynOn, name: 'compressor' },
} satisfies Record<ProcessorSection, { title: string; on: ParamPath; name: string }>

interface ProcessorPanelProps {
  strip: StripId
  section: ProcessorSection
  /** The console is still being asked what the model has. */
  isLoading: boolean
  /** Between the model and the switch. */
  actions?: ReactNode
  children?: ReactNode
}

/** A processor of a strip: its model and its switch above its controls. */
export function ProcessorPanel({ strip, section, isLoading, actions, children }: ProcessorPanelProps) {
  const { palette } = useTheme()
  const { title, on, name } = SECTIONS[section]
  return (
    <Panel
      title={title}
      {...(section === 'eq' && { sx: CURVE_FIRST })}
      actions={
        <Actions>
          <ProcessorModelSelect strip={strip} section={section} />
          {actions}
          <OptionalToggle
            param={paramKey(strip, on)}
            activeColor={palette.success.main}
            aria-label={`${stripDefaultLabel(strip)} ${name} on`}
          >
            ON
          </OptionalToggle>
        </Actions>
      }
    >
      {/* The controls keep their room: what stands below must not jump under the finger. */}
      <div style={{ position: 'relative' }}>
        {isLoading && (
          <Alert severity="info" sx={{ position: 'absolute' }}>
            Loading parameters…
          </Alert>
        )}
        <div style={{ visibility: isLoading ? 'hidden' : undefined }}>{children}</div>
      </div>
    </Panel>
  )
}

/** Where not all fits, the curve is what one sees. Its model and switch come next, and then the rest. */
const CURVE_FIRST = {
  [SMALL_WINDOW]: {
    display: 'flex',
    flexDirection: 'column',
    '& > div, & > div > div': { display: 'contents' },
    '& > header': { order: 1, m: '12px 0 0' },
    '& > div > div > :not(:first-of-type)': { order: 2 },
  },
}

interface DynamicsBodyProps {
  strip: StripId
  section: 'gate' | 'dyn'
  knobs: ReactNode
  curve: ReactNode
}

/** The knobs beside the curve, or above it where there is no room. */
export const DynamicsBody = ({ strip, section, knobs, curve }: DynamicsBodyProps) => (
  <Columns>
    <Controls>
      {knobs}
      <ProcessorModelParams strip={strip} section={section} />
    </Controls>
    {curve}
  </Columns>
)

/** The panels of a tab, one below the other. */
export const PanelStack = styled('div')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  gap: theme.spacing(1.5),
}))

const Actions = styled('div')({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 8,
  minWidth: 0,
  '& > *': { maxWidth: '100%' },
})

const Columns = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: 24 })

const Controls = styled('div')({
  flex: '1 1 300px',
  minWidth: 260,
  display: 'flex',
  flexDirection: 'column',
  gap: 16,
})
