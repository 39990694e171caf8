/*
 * Defines what a layout may hold: pages on a grid, the widgets on them, and the style and action
 * of a widget. Each widget schema spreads the same common fields and adds a literal type, by which
 * the union picks the one schema to check against. Pages collect widgets, and two document schemas
 * are built on the same layout fields: one refuses a layout for a single bad widget, the other
 * drops that widget. Parsing also fills in defaults and rewrites old keys, so callers should go on
 * with the result and not with their input.
 */
import { z } from 'zod'
import { lenientArray, paramKeySchema, stripIdSchema } from './common'

export const LAYOUT_SCHEMA_VERSION = 1

/**
 * Counted per page. Three pages of 2000 each pass this limit, but their 6000 widgets fail the sum
 * that an imported layout is held to.
 */
const MAX_WIDGETS = 2000
/** Each save of the profile writes all of them. */
const MAX_WIDGETS_IN_LAYOUT = 5000

const styleText = z.string().max(64)
const labelText = z.string().max(64)
const orientation = z.enum(['vertical', 'horizontal']).default('vertical')

/**
 * A position may be 0 but a size may not, so a widget that passes covers at least one unit each
 * way.
 */
export const rectSchema = z.object({
  x: z.int().min(0),
  y: z.int().min(0),
  w: z.int().min(1),
  h: z.int().min(1),
})

/** The only strict record: a style that we can't draw in full is refused rather than half drawn. */
export const widgetStyleSchema = z.strictObject({
  background: styleText.optional(),
  foreground: styleText.optional(),
  accent: styleText.optional(),
  borderColor: styleText.optional(),
  borderWidth: z.number().min(0).max(16).optional(),
  borderRadius: z.number().min(0).max(64).optional(),
  fontFamily: z.string().max(128).optional(),
  fontSize: z.number().min(6).max(200).optional(),
  fontWeight: z.literal([400, 500, 600, 700]).optional(),
  textAlign: z.enum(['left', 'center', 'right']).optional(),
  opacity: z.number().min(0).max(1).optional(),
})

/**
 * Numbers and booleans only: a momentary action takes no text, while setParam does.
 */
const pressValue = z.union([z.number(), z.boolean()])

/**
 * The kind selects one option, so an error speaks of that action's own fields and not of all
 * seven. A recallScene stored without confirm is read with confirm on.
 */
export const widgetActionSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('toggleParam'), key: paramKeySchema }),
  z.object({ kind: z.literal('setParam'), key: paramKeySchema, value: z.union([z.number(), z.boolean(), z.string()]) }),
  z.object({ kind: z.literal('momentaryParam'), key: paramKeySchema, down: pressValue, up: pressValue }),
  z.object({ kind: z.literal('recallScene'), sceneId: z.string(), confirm: z.boolean().default(true) }),
  z.object({ kind: z.literal('navigatePage'), pageId: z.string() }),
  z.object({ kind: z.literal('navigateRoute'), route: z.string() }),
  z.object({ kind: z.literal('none') }),
])

/**
 * A plain object of fields, not a schema, so that each widget can spread it. It is spread first: a
 * field of the same name further down in a widget would replace the common one. A missing style is
 * read as an empty object, so code that uses a parsed widget needn't test for it.
 */
const everyWidget = {
  id: z.string().min(1),
  name: z.string().max(64).optional(),
  rect: rectSchema,
  z: z.int().default(0),
  parentId: z.string().optional(),
  locked: z.boolean().default(false),
  hidden: z.boolean().default(false),
  style: widgetStyleSchema.default({}),
}

/**
 * The binding can be any well-formed parameter key, not just a fader's. It is normalised on the
 * way in: "ch.01/fader" is read as "ch.1/fader".
 */
export const faderWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('fader'),
  binding: paramKeySchema,
  orientation,
  showScale: z.boolean().default(true),
  showLabel: z.boolean().default(true),
  meterStrip: stripIdSchema.optional(),
})

export const meterWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('meter'),
  strip: stripIdSchema,
  signal: z.enum(['level', 'gateGr', 'dynGr']).default('level'),
  stereo: z.boolean().default(false),
  orientation,
  peakHold: z.boolean().default(true),
})

export const buttonWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('button'),
  label: labelText,
  action: widgetActionSchema,
  activeColor: styleText.optional(),
})

export const muteButtonWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('muteButton'),
  strip: stripIdSchema,
})

export const soloButtonWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('soloButton'),
  strip: stripIdSchema,
})

export const labelWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('label'),
  text: z.string().max(256).default(''),
  strip: stripIdSchema.optional(),
})

export const textWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('text'),
  text: z.string().max(10_000),
})

export const imageWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('image'),
  assetId: z.string(),
  fit: z.enum(['contain', 'cover', 'fill']).default('contain'),
})

export const sceneButtonWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('sceneButton'),
  sceneId: z.string(),
  label: labelText.optional(),
  confirm: z.boolean().default(true),
})

/**
 * The targets are the same as those of the two navigate actions, but the kinds are spelled "page"
 * and "route" here. One can't be passed on as the other without translating the kind.
 */
export const navButtonWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('navButton'),
  label: labelText,
  target: z.discriminatedUnion('kind', [
    z.object({ kind: z.literal('page'), pageId: z.string() }),
    z.object({ kind: z.literal('route'), route: z.string() }),
  ]),
})

/**
 * Has no list of children. The link runs the other way, through the parentId that each widget may
 * carry.
 */
export const containerWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('container'),
  title: labelText.optional(),
})

export const spacerWidgetSchema = z.object({ ...everyWidget, type: z.literal('spacer') })

export const rtaWidgetSchema = z.object({
  ...everyWidget,
  type: z.literal('rta'),
  source: stripIdSchema.optional(),
  peakHold: z.boolean().default(true),
  grid: z.boolean().default(true),
})

/** The order of its options is the order of the designer's palette. */
export const widgetSchema = z.discriminatedUnion('type', [
  faderWidgetSchema,
  meterWidgetSchema,
  buttonWidgetSchema,
  muteButtonWidgetSchema,
  soloButtonWidgetSchema,
  labelWidgetSchema,
  textWidgetSchema,
  imageWidgetSchema,
  sceneButtonWidgetSchema,
  navButtonWidgetSchema,
  containerWidgetSchema,
  spacerWidgetSchema,
  rtaWidgetSchema,
])

/**
 * Taken from the union, so a widget added there appears here in the same place. This needs a type
 * literal with exactly one value in each option, because zod throws when the single value of a
 * longer literal is asked for.
 */
export const WIDGET_TYPES: readonly WidgetType[] = widgetSchema.options.map((widget) => widget.shape.type.value)

/**
 * A page stored without a size gets 48 columns and 27 rows. The widgets are strict at this level:
 * one that fails takes the page with it, unless the field is replaced as in the stored document.
 */
export const layoutPageSchema = z.object({
  id: z.string().min(1),
  name: z.string().min(1).max(64),
  columns: z.int().min(4).max(96).default(48),
  rows: z.int().min(4).max(96).default(27),
  background: styleText.optional(),
  widgets: z.array(widgetSchema).max(MAX_WIDGETS, 'Too many widgets on a page'),
})

/**
 * What both documents have in common, without the check of the sum. The version is a literal, so
 * raising it refuses layouts that carry the old number unless they are converted before they get
 * here.
 */
const layoutFields = z.object({
  schemaVersion: z.literal(LAYOUT_SCHEMA_VERSION),
  id: z.string().min(1),
  name: z.string().min(1).max(64),
  pages: z.array(layoutPageSchema),
  createdAt: z.number(),
  updatedAt: z.number(),
})

/** For a layout that is imported: one bad widget fails it, so that the user hears about it. */
export const layoutDocumentSchema = layoutFields.refine(
  ({ pages }) => pages.reduce((sum, { widgets }) => sum + widgets.length, 0) <= MAX_WIDGETS_IN_LAYOUT,
  { path: ['pages'], message: `More than ${MAX_WIDGETS_IN_LAYOUT} widgets in one layout` },
)

/** For a layout inside a profile: a bad widget is dropped alone, so that it never costs the profile. */
export const storedLayoutDocumentSchema = layoutFields.extend({
  pages: z.array(
    layoutPageSchema.extend({
      widgets: lenientArray(widgetSchema).refine(
        (widgets) => widgets.length <= MAX_WIDGETS,
        'Too many widgets on a page',
      ),
    }),
  ),
})

/**
 * These types describe the parsed result: a field with a default is always there, although the
 * input may leave it out.
 */
export type Rect = z.infer<typeof rectSchema>
export type WidgetStyle = z.infer<typeof widgetStyleSchema>
export type WidgetAction = z.infer<typeof widgetActionSchema>
export type Widget = z.infer<typeof widgetSchema>
export type WidgetType = Widget['type']
/**
 * Narrows the union by its type: WidgetOf<'fader'> is the fader widget alone.
 */
export type WidgetOf<Type extends WidgetType> = Extract<Widget, { type: Type }>
export type LayoutPage = z.infer<typeof layoutPageSchema>
export type LayoutDocument = z.infer<typeof layoutDocumentSchema>
