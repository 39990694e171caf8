/*
 * Maps each kind of widget to its entry in the designer's palette, the fields a new one starts
 * with and the component that draws it. createWidget joins the fields common to all kinds with
 * those from the kind's create function, and rendererFor leads from an existing widget back to its
 * component by the widget's type. The context carries the page and the strip into create, where a
 * kind takes what it needs and ignores the rest. The table itself is constant; the one thing that
 * comes from outside is the id, from newId.
 */
import BarChart from '@mui/icons-material/BarChart'
import BurstMode from '@mui/icons-material/BurstMode'
import Headphones from '@mui/icons-material/Headphones'
import HighlightAlt from '@mui/icons-material/HighlightAlt'
import ImageIcon from '@mui/icons-material/Image'
import Notes from '@mui/icons-material/Notes'
import Sell from '@mui/icons-material/Sell'
import ShowChart from '@mui/icons-material/ShowChart'
import SkipNext from '@mui/icons-material/SkipNext'
import SmartButton from '@mui/icons-material/SmartButton'
import Tune from '@mui/icons-material/Tune'
import ViewQuilt from '@mui/icons-material/ViewQuilt'
import VolumeOff from '@mui/icons-material/VolumeOff'
import type { ComponentType } from 'react'
import type { StripId } from '../../../../shared/domain/entities'
import { P, paramKey } from '../../../../shared/domain/params'
import type { Rect, Widget, WidgetOf, WidgetType } from '../../../../shared/schemas/layout'
import { newId } from '../../state/layoutStore'
import type { WidgetRenderProps } from './widgetProps'
import { ButtonWidget } from './widgets/ButtonWidget'
import { ContainerWidget } from './widgets/ContainerWidget'
import { FaderWidget } from './widgets/FaderWidget'
import { ImageWidget } from './widgets/ImageWidget'
import { LabelWidget } from './widgets/LabelWidget'
import { MeterWidget } from './widgets/MeterWidget'
import { NavButtonWidget } from './widgets/NavButtonWidget'
import { RtaWidget } from './widgets/RtaWidget'
import { SceneButtonWidget } from './widgets/SceneButtonWidget'
import { SpacerWidget } from './widgets/SpacerWidget'
import { MuteButtonWidget, SoloButtonWidget } from './widgets/StripToggle'
import { TextWidget } from './widgets/TextWidget'

interface WidgetFactoryContext {
  /** The page on which the widget is created. */
  pageId?: string | undefined
  /** What it belongs to; CH 1 unless given. */
  strip?: StripId | undefined
}

/**
 * Taken out of what a create function returns, so that a kind supplies just its own fields and
 * createWidget sees to the rest.
 */
type CommonField = 'id' | 'type' | 'name' | 'rect' | 'z' | 'parentId' | 'locked' | 'hidden' | 'style'
type WidgetSpecificProps<Type extends WidgetType> = Omit<WidgetOf<Type>, CommonField>

interface WidgetDefinition<Type extends WidgetType> {
  /**
   * Repeats the entry's key; the mapped type below makes the compiler reject a mismatch.
   */
  type: Type
  label: string
  /** One line under the label, in the designer's palette. */
  description: string
  /**
   * MUI's icons share one type, so that of Tune stands for all of them.
   */
  icon: typeof Tune
  /** In cells. */
  defaultSize: { w: number; h: number }
  /**
   * Called anew for each widget, so that no two widgets share a nested object such as an action or
   * a target.
   */
  create(context: WidgetFactoryContext): WidgetSpecificProps<Type>
  component: ComponentType<WidgetRenderProps<Type>>
}

/**
 * A kind added to the schema without an entry here fails to compile, and each entry's create and
 * component are checked against that kind's own fields. The compiler can't check the order of the
 * keys, which the test compares with WIDGET_TYPES.
 */
type WidgetRegistry = { readonly [Type in WidgetType]: WidgetDefinition<Type> }

/** Every kind of widget, in the order of the designer's palette. */
export const WIDGET_REGISTRY: WidgetRegistry = {
  fader: {
    type: 'fader',
    label: 'Fader',
    description: 'Fader bound to any level parameter, with meter',
    icon: Tune,
    defaultSize: { w: 3, h: 12 },
    // One strip goes into both the binding and the meter, so a new fader shows the level of what
    // it controls. Without a strip in the context both fall back to CH 1.
    create: ({ strip = 'ch.1' }) => ({
      binding: paramKey(strip, P.fader),
      orientation: 'vertical',
      showScale: true,
      showLabel: true,
      meterStrip: strip,
    }),
    component: FaderWidget,
  },
  meter: {
    type: 'meter',
    label: 'Meter',
    description: 'Level or gain-reduction meter',
    icon: BarChart,
    defaultSize: { w: 1, h: 10 },
    // A meter stores the strip itself and not a parameter key; the signal says what is measured on
    // it.
    create: ({ strip = 'ch.1' }) => ({
      strip,
      signal: 'level',
      stereo: false,
      orientation: 'vertical',
      peakHold: true,
    }),
    component: MeterWidget,
  },
  button: {
    type: 'button',
    label: 'Button',
    description: 'Toggle, set, momentary, scene or navigation action',
    icon: SmartButton,
    defaultSize: { w: 4, h: 2 },
    // Having no action is a kind of its own and not a missing field, so code that reads
    // action.kind needs no check for undefined.
    create: () => ({ label: 'Button', action: { kind: 'none' } }),
    component: ButtonWidget,
  },
  muteButton: {
    type: 'muteButton',
    label: 'Mute',
    description: 'Mute toggle for a strip',
    icon: VolumeOff,
    defaultSize: { w: 3, h: 2 },
    create: ({ strip = 'ch.1' }) => ({ strip }),
    component: MuteButtonWidget,
  },
  soloButton: {
    type: 'soloButton',
    label: 'Solo',
    description: 'Solo toggle for a strip',
    icon: Headphones,
    defaultSize: { w: 3, h: 2 },
    create: ({ strip = 'ch.1' }) => ({ strip }),
    component: SoloButtonWidget,
  },
  label: {
    type: 'label',
    label: 'Label',
    description: 'Single-line text or live strip name',
    icon: Sell,
    defaultSize: { w: 6, h: 2 },
    create: () => ({ text: 'Label' }),
    component: LabelWidget,
  },
  text: {
    type: 'text',
    label: 'Text',
    description: 'Multi-line notes',
    icon: Notes,
    defaultSize: { w: 8, h: 4 },
    create: () => ({ text: 'Text' }),
    component: TextWidget,
  },
  image: {
    type: 'image',
    label: 'Image',
    description: 'Logo or picture',
    icon: ImageIcon,
    defaultSize: { w: 6, h: 6 },
    create: () => ({ assetId: '', fit: 'contain' }),
    component: ImageWidget,
  },
  sceneButton: {
    type: 'sceneButton',
    label: 'Scene',
    description: 'Recalls a scene (with confirmation)',
    icon: BurstMode,
    defaultSize: { w: 5, h: 2 },
    // A new scene button starts with the confirmation switched on.
    create: () => ({ sceneId: '', confirm: true }),
    component: SceneButtonWidget,
  },
  navButton: {
    type: 'navButton',
    label: 'Navigate',
    description: 'Jumps to a page or app screen',
    icon: SkipNext,
    defaultSize: { w: 4, h: 2 },
    // Given a page in the context, the button starts out pointing at the very page it is created
    // on.
    create: ({ pageId = '' }) => ({ label: 'Go to page', target: { kind: 'page', pageId } }),
    component: NavButtonWidget,
  },
  container: {
    type: 'container',
    label: 'Group',
    description: 'Titled panel that groups widgets',
    icon: ViewQuilt,
    defaultSize: { w: 12, h: 12 },
    create: () => ({ title: 'Group' }),
    component: ContainerWidget,
  },
  spacer: {
    type: 'spacer',
    label: 'Spacer',
    description: 'Empty or tinted area',
    icon: HighlightAlt,
    defaultSize: { w: 2, h: 2 },
    // A spacer has no fields of its own: its look comes from the common style.
    create: () => ({}),
    component: SpacerWidget,
  },
  rta: {
    type: 'rta',
    label: 'RTA',
    description: "The console's real-time analyser (spectrum)",
    icon: ShowChart,
    defaultSize: { w: 16, h: 8 },
    create: () => ({ peakHold: true, grid: true }),
    component: RtaWidget,
  },
}

/**
 * Keeps the kind in the result's type: called with 'fader' it returns the fader's definition, not
 * the union of all definitions.
 */
export const widgetDefinition = <Type extends WidgetType>(type: Type): WidgetRegistry[Type] => WIDGET_REGISTRY[type]

/** The rect stays as it is given; the editor's store clamps it and stacks the widget. */
export function createWidget(type: WidgetType, rect: Rect, context: WidgetFactoryContext = {}): Widget {
  // The style object is new on each call, while rect is kept by reference: a caller that changes
  // its rect afterwards changes the widget, too. The optional name and parentId stay unset.
  const common = { id: newId(), type, rect, z: 0, locked: false, hidden: false, style: {} }
  // The cast is needed because the compiler sees the type and the kind's fields as two separate
  // unions and can't tell that they belong together.
  return { ...common, ...widgetDefinition(type).create(context) } as Widget
}

/** The renderer of the widget's own kind, which the compiler can't follow through the union. */
export const rendererFor = ({ type }: Widget): ComponentType<WidgetRenderProps<WidgetType>> =>
  widgetDefinition(type).component as ComponentType<WidgetRenderProps<WidgetType>>
