/*
 * Tries the pickers and property fields of the designer against a small desk made up for these
 * stories. A table of keys and types becomes the descriptors that the pickers can offer, and
 * useDesk installs them with a few names during a story's first render. Each story keeps the
 * edited value in state and prints it in an output element, so the result of an edit can be read
 * as text.
 */
import Box from '@mui/material/Box'
import { type ReactNode, useState } from 'react'
import { DraftTextField } from '../../../src/renderer/src/components/pickers/DraftTextField'
import { NumberField } from '../../../src/renderer/src/components/pickers/NumberField'
import { ParamKeyPicker } from '../../../src/renderer/src/components/pickers/ParamKeyPicker'
import { StripPicker } from '../../../src/renderer/src/components/pickers/StripPicker'
import { ActionEditor } from '../../../src/renderer/src/features/designer/ActionEditor'
import { ColorField } from '../../../src/renderer/src/features/designer/ColorField'
import { Row, Section } from '../../../src/renderer/src/features/designer/Section'
import { SwitchField } from '../../../src/renderer/src/features/designer/SwitchField'
import type { StripId } from '../../../src/shared/domain/entities'
import type { ParamDescriptor, ParamKey, ParamType } from '../../../src/shared/domain/params'
import type { WidgetAction } from '../../../src/shared/schemas/layout'
import { inside, onDesk } from '../inside'

/**
 * Filled step by step below; it must be complete before a story renders and useDesk reads it.
 */
const desk: Record<ParamKey, ParamType> = {}
for (const item of ['ch.1', 'ch.2', 'ch.12', 'bus.3', 'dca.5']) {
  desk[`${item}/mute`] = 'bool'
  desk[`${item}/fader`] = 'float'
  // A DCA gets just a mute and a fader, while the other strips also get an EQ switch and a name.
  if (!item.startsWith('dca')) Object.assign(desk, { [`${item}/eq.on`]: 'bool', [`${item}/name`]: 'string' })
}
// Keys that do not follow the pattern of the loop: inputs, solo, talkback and a mute group.
Object.assign(desk, { 'in.LCL.2/name': 'string', 'in.LCL.2/preamp.phantom': 'bool', 'sys/solo.dim': 'bool' })
Object.assign(desk, { 'sys/talk.A.bus.1': 'bool', 'sys/talk.A.on': 'bool', 'mgrp.2/mute': 'bool' })
// A send, with the target bus named inside the key of the channel.
desk['ch.12/send.bus.3.on'] = 'bool'

/** The stories' own console. */
const useDesk = (): void => {
  // The initializer of useState runs during the first render, before the children render, so the
  // pickers find the desk in place. An effect would run too late for that. The state itself is not
  // used.
  useState(() => {
    // Every descriptor needs these two fields, and they have no bearing on the key or type.
    const rest = { syncPriority: 0, snapshot: true } as const
    inside.useConsoleStore
      .getState()
      .setDescriptors(
        Object.entries(desk).map(([key, type]): ParamDescriptor => ({ ...rest, key: key as ParamKey, type })),
      )
    // Names give the strips and the mute group a text besides their id: 'ch.12' is 'Vox' here.
    onDesk({ 'ch.12/name': 'Vox', 'bus.3/name': 'Stream', 'dca.5/name': 'Band', 'mgrp.2/name': 'Choir' })
    onDesk({ 'in.LCL.2/name': 'Snare' })
  })
}

const Column = ({ children }: { children: ReactNode }) => (
  <Box sx={{ width: 300, bgcolor: 'background.paper', border: 1, borderColor: 'divider', overflowWrap: 'anywhere' }}>
    {children}
  </Box>
)

function Bindings() {
  useDesk()
  // Starts on keys that the desk above knows. When the strip is cleared through `allowNone`, the
  // output reads 'undefined' in its place.
  const [param, setParam] = useState<ParamKey>('bus.3/mute')
  const [strip, setStrip] = useState<StripId | undefined>('ch.12')
  return (
    <Column>
      <Section title="Binding">
        <ParamKeyPicker label="Controls parameter" value={param} onChange={setParam} />
        <StripPicker label="Meter" value={strip} onChange={setStrip} allowNone />
        <output>{`${param} ${strip}`}</output>
      </Section>
    </Column>
  )
}

/**
 * Leaves out useDesk, so this story installs no descriptors of its own, and the picker starts with
 * a key that it may not find in the store.
 */
function Offline() {
  const [param, setParam] = useState<ParamKey>('ch.1/mute')
  return (
    <Column>
      <Section title="Binding">
        <ParamKeyPicker label="Parameter" filter="level" value={param} onChange={setParam} />
        <output>{param}</output>
      </Section>
    </Column>
  )
}

/**
 * The pages that ActionEditor is given to choose from.
 */
const PAGES = [
  { id: 'p1', name: 'Band' },
  { id: 'p2', name: 'Playback' },
]

function Actions() {
  useDesk()
  // A momentary action carries two values, here true while pressed and false after release. The
  // output prints the whole action, since another kind has other fields.
  const [action, setAction] = useState<WidgetAction>({
    kind: 'momentaryParam',
    key: 'ch.1/mute',
    down: true,
    up: false,
  })
  return (
    <Column>
      <Section title="Properties">
        <ActionEditor action={action} pages={PAGES} onChange={setAction} />
        <output>{JSON.stringify(action)}</output>
      </Section>
    </Column>
  )
}

/** Counts the changes: each is an undo step. */
function useValue<T>(first: T) {
  // The list starts with one value and only grows, so `at(-1)` finds one. The cast is needed
  // because T may itself allow undefined. One value means no change, hence the length minus 1;
  // committing an equal value counts too.
  const [values, setValues] = useState([first])
  return [values.at(-1) as T, (value: T) => setValues([...values, value]), values.length - 1] as const
}

/**
 * The output pairs each value with its number of changes and starts as
 * ["Vox",0,4,0,null,0,null,0]. A first commit of the name raises the second item to 1.
 */
function Fields() {
  const [text, setText, texts] = useValue('Vox')
  const [size, setSize, sizes] = useValue<number | undefined>(undefined)
  const [width, setWidth, widths] = useValue<number | undefined>(4)
  // Both colour fields commit here, so either raises the count. Accent goes on showing its fixed
  // '#3d9cff'.
  const [color, setColor, colors] = useValue<string | undefined>(undefined)
  const [on, setOn] = useState(true)
  return (
    <Column>
      <Section title="Style">
        <DraftTextField label="Name" value={text} onCommit={setText} required />
        <Row>
          <NumberField label="W" value={width} onCommit={setWidth} min={1} max={48} />
          <NumberField
            label="Font size"
            value={size}
            onCommit={setSize}
            min={6}
            max={200}
            optional
            placeholder="Auto"
          />
        </Row>
        <ColorField label="Background" value={color} onCommit={setColor} />
        <ColorField label="Accent" value="#3d9cff" onCommit={setColor} />
        <SwitchField label="Peak hold" state={on} onChange={setOn} />
        <output>{JSON.stringify([text, texts, width, widths, size ?? null, sizes, color ?? null, colors])}</output>
      </Section>
    </Column>
  )
}

export const stories = { Bindings, Offline, Actions, Fields }
