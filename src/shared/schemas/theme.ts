/*
 * Checks a theme at run time and also gives the type of what passes, so schema and type can't
 * drift apart. Of all its fields only builtIn may be left out.
 */
import { z } from 'zod'

/**
 * The schema takes this number alone and has no default for it, so raising it makes themes that
 * carry 1 fail.
 */
export const THEME_SCHEMA_VERSION = 1

/**
 * Only the length is checked: any text of 1 to 64 characters passes, "red" as well as "#ff0000".
 */
const color = z.string().min(1).max(64)
const fontList = z.string().min(1).max(256)

export const themeDefinitionSchema = z.object({
  schemaVersion: z.literal(THEME_SCHEMA_VERSION),
  id: z.string().min(1),
  name: z.string().min(1).max(64),
  base: z.enum(['dark', 'light']),
  builtIn: z.boolean().default(false),
  colors: z.object({
    primary: color,
    secondary: color,
    text: color,
    textMuted: color,
    border: color,
    danger: color,
    warning: color,
    success: color,
    mute: color,
    solo: color,
    select: color,
    sendsOnFader: color,
  }),
  backgrounds: z.object({
    app: color,
    surface: color,
    surfaceRaised: color,
    strip: color,
    stripSelected: color,
    designerGrid: color,
  }),
  fonts: z.object({
    ui: fontList,
    mono: fontList,
    baseSize: z.number().min(10).max(24),
  }),
  meter: z.object({
    background: color,
    low: color,
    mid: color,
    high: color,
    clip: color,
    gainReduction: color,
    midThresholdDb: z.number().max(0),
    highThresholdDb: z.number().max(0),
    peakHoldMs: z.number().min(0).max(10_000),
  }),
  buttons: z.object({
    radius: z.number().min(0).max(32),
    minTouchSize: z.number().min(32).max(96),
    muteOn: color,
    muteOff: color,
    soloOn: color,
    soloOff: color,
  }),
  /** The colour of each of the console's 12 colour numbers: number n is entry n - 1. */
  stripPalette: z.array(color).length(12),
})

/**
 * The type after parsing, in which builtIn is present even if the input left it out.
 */
export type ThemeDefinition = z.infer<typeof themeDefinitionSchema>
