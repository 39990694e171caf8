/*
 * Declares, as plain data, the tools that the assistant may call: a name, a description for it to
 * read and a JSON schema for the input. The names have to match the handlers that createTools
 * looks up, or a call is answered as an unknown tool. Strip kinds, actions and scene sections are
 * spread in from shared constants, so these enums follow when the constants change. Figures in the
 * descriptions, such as the 300 keys, are mere text and have to be kept in step by hand.
 */
import type { BetaTool } from '@anthropic-ai/sdk/resources/beta/messages'
import { STRIP_KINDS } from '../../shared/domain/entities'
import { SCENE_SECTIONS } from '../../shared/domain/scenes'
import { ACTIONS } from './actions'

/** Always offered, in this order. */
export const TOOLS: BetaTool[] = [
  tool(
    'find_params',
    'Gives the current values of the parameters that match a pattern "<entity>/<path>". The entity may use "*", and a range of numbers in its last part; the path may use "*". Up to 300 keys with their values.',
    { pattern: text('For example "ch.1-8/preamp.gain" or "in.USR.*/user.*".') },
  ),
  tool(
    'list_strips',
    'Lists the strips of one kind with their names and input sources, to find channels by name or by what feeds them.',
    { kind: { type: 'string', enum: [...STRIP_KINDS] } },
  ),
  tool(
    'propose_changes',
    'Hands the engineer a set of changes to review and apply. Call it once per request, with every change. Problems come back to be fixed.',
    {
      summary: text('What the changes do, in one line.'),
      changes: {
        type: 'array',
        items: object({
          key: text('A parameter, for example "ch.1/fader".'),
          value: text('A number in the parameter’s unit, true or false, or an enumerated value exactly as listed.'),
        }),
      },
    },
  ),
]

/** Offered after them. */
export const ACTION_TOOLS: BetaTool[] = [
  tool(
    'list_scenes',
    'Lists the scenes saved on this computer (name, when saved, how many settings), and the show open on the console with its scenes (number, name, which one is loaded).',
  ),
  tool(
    'list_patch_lists',
    'Lists the patch lists kept in the app. Each is a channel list: the name and 48 V of every input, in channel order. Use it to name channels with propose_changes.',
  ),
  tool(
    'app_status',
    'Tells which console the app is on and its state, the linked second desk if there is one, the app’s version and who is signed in.',
  ),
  tool(
    'propose_action',
    `Hands the engineer one action to confirm. Fields per action:
- save_scene: name, notes, sections (no sections means everything).
- recall_scene, delete_scene: scene; for a recall, sections may limit it.
- rename_scene: scene and name.
- load_console_scene: scene, its name in the console’s show, or its number there with its name, as in "18. 17 Market".
- console_next_scene, console_previous_scene, switch_desks: nothing else.
- blank_console: keep_routing.
Give fields that do not apply as an empty text, an empty list or false. Problems come back to be fixed.`,
    {
      action: { type: 'string', enum: [...ACTIONS] },
      summary: text('What the action does, in one line.'),
      name: text('The name to save or rename to.'),
      notes: text('A note kept with a saved scene.'),
      scene: text('An existing scene: its name or id, or a console scene’s number and name.'),
      sections: { type: 'array', items: { type: 'string', enum: [...SCENE_SECTIONS] } },
      keep_routing: {
        type: 'boolean',
        description: 'For blanking: keep the input patch, inserts, source names and preamps.',
      },
    },
  ),
]

/**
 * With strict set, the service holds the input to the schema. Left without properties, as for
 * list_scenes, the schema takes an empty object and nothing else.
 */
function tool(name: string, description: string, properties: Record<string, object> = {}): BetaTool {
  return { name, description, strict: true, input_schema: object(properties) }
}

/**
 * Makes every field required and forbids others; strict schemas need the latter. A field can't be
 * left out, so propose_action asks for an empty text, an empty list or false where one doesn't
 * apply, and its handler has to read these as not given.
 */
function object(properties: Record<string, object>) {
  return { type: 'object' as const, properties, required: Object.keys(properties), additionalProperties: false }
}

/**
 * The schema lets any string through, even an empty one. Values of changes come this way too: a
 * fader level arrives as "-5", not as a number, and has to be read from the text.
 */
function text(description: string) {
  return { type: 'string', description }
}
