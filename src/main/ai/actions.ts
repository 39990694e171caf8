/*
 * Turns a wish of the assistant into a card that the engineer confirms, and holds the work back
 * until then. planAction reads the loose input into an ActionRequest and hands it to the planner
 * of that kind, which answers with a refusal as text, or with rows, a button and a run closure.
 * Planners only call list and getState; changes are left to run. Since time may pass in between,
 * the closures for replacing, recalling, renaming and deleting saved scenes and for stepping first
 * compare with what was captured at planning, and end in a conflict when it differs.
 */
import { type ConsoleLibraryScene, placeAndName, sceneAhead } from '../../shared/domain/consoleLibrary'
import { stripDefaultLabel } from '../../shared/domain/entities'
import { linkedTarget, savedElsewhere } from '../../shared/domain/linkedDesk'
import { SCENE_SECTIONS, type SceneScope, type SceneSection, type SceneSummary } from '../../shared/domain/scenes'
import type { AiApplyResult, AiProposalRow, SaveSceneRequest } from '../../shared/ipc/records'
import { fail, type IpcFailure, type IpcResult, ok } from '../../shared/ipc/results'
import {
  type Capability,
  hasCapability,
  mayLoadConsoleScenes,
  type PermissionPolicy,
} from '../../shared/permissions/permissions'
import { OWN_WINDOW } from '../ipc/callContext'
import type { ConsoleLibraryService } from '../services/ConsoleLibraryService'
import type { LinkedDeskService } from '../services/LinkedDeskService'
import type { PatchListService } from '../services/PatchListService'
import type { SceneService } from '../services/scenes/SceneService'
import { dayAndMinute } from './paramTexts'

/** The application's own services. Each checks the rights of the caller once more. */
export interface AiActions {
  scenes: Pick<SceneService, 'list' | 'save' | 'recall' | 'rename' | 'delete' | 'blank'>
  library: Pick<ConsoleLibraryService, 'getState' | 'refresh' | 'recall' | 'stepAndRead'>
  patchLists: Pick<PatchListService, 'list'>
  linked: Pick<LinkedDeskService, 'getState'>
  /** Of the console in control. */
  serial(): string | undefined
  /** What is connected, and who asks, a line each. */
  status(): string[]
}

/**
 * `client` names a step that the window itself has to take, as in planSwitch; `recalled` carries
 * the full result of planRecall. The other planners return a message alone.
 */
export type ActionOutcome = Pick<AiApplyResult, 'client' | 'recalled'> & { message: string }

/** What the engineer is asked to confirm, and what then happens. */
interface PlannedAction {
  rows: AiProposalRow[]
  button: string
  isDestructive: boolean
  /**
   * Set by planSave alone. It holds the same name and scope that run then passes to the service.
   */
  saves?: Pick<SaveSceneRequest, 'name' | 'scope'>
  /**
   * The sections that a recall will write. Blanking gives an empty list, which is not the same as
   * leaving this out, as the other planners do.
   */
  sets?: SceneSection[]
  /**
   * Closes over what was read at planning, so a plan belongs to that moment and can't be reused
   * for a later state.
   */
  run: () => Promise<IpcResult<ActionOutcome>>
}

/** A text says why the action can't be proposed. */
type ActionPlan = PlannedAction | string

/**
 * A longer name is refused, so that the engineer never confirms a shortened one; a note beyond
 * NOTE_MAX is cut without a word.
 */
const SCENE_NAME_MAX = 64
const NOTE_MAX = 2000

/**
 * The input once it has been read: texts are trimmed and '' stands for a missing one, so planners
 * test them with a plain `!name`.
 */
interface ActionRequest {
  caller: string
  may: (...capabilities: Capability[]) => boolean
  mayLoad: boolean
  name: string
  note: string
  scene: string
  /** Absent for everything. */
  sections: SceneSection[] | undefined
  keepRouting: boolean
}

type Planner = (request: ActionRequest, services: AiActions) => ActionPlan | Promise<ActionPlan>

/**
 * The keys are the kinds of action, and their order is that of ACTIONS. `satisfies` keeps them
 * literal, which ActionKind needs. planStep already runs while this table is built, so outside the
 * planner it returns it must not touch constants declared further down.
 */
const PLANNERS = {
  save_scene: planSave,
  recall_scene: planRecall,
  rename_scene: planRename,
  delete_scene: planDelete,
  load_console_scene: planLoad,
  console_next_scene: planStep('next'),
  console_previous_scene: planStep('prev'),
  switch_desks: planSwitch,
  blank_console: planBlank,
} satisfies Record<string, Planner>

export type ActionKind = keyof typeof PLANNERS

/** In the order in which the assistant is told of them. */
export const ACTIONS = Object.keys(PLANNERS) as ActionKind[]

/**
 * Own keys only: with `in`, a kind such as "toString" would pass and planAction would call
 * something that is no planner.
 */
export const isAction = (kind: string): kind is ActionKind => Object.hasOwn(PLANNERS, kind)

/**
 * Expects a kind that isAction has accepted. Rights are bound into the request here, so planners
 * ask `may` and `mayLoad` and never see the policy.
 */
export async function planAction(
  kind: ActionKind,
  input: Record<string, unknown>,
  { caller, policy }: { caller: string; policy: PermissionPolicy },
  services: AiActions,
): Promise<ActionPlan> {
  const given = Array.isArray(input.sections) ? input.sections : []
  // Repeats go first because the next line compares lengths: ["eq", "eq", "mix"] has to count as
  // two sections. Unknown entries are dropped without an error.
  const sections = [...new Set(given)].filter((section): section is SceneSection => SCENE_SECTIONS.includes(section))
  // Naming no section and naming them all both become undefined, so planners have a single way to
  // tell "everything" from a choice.
  const isEverything = sections.length === 0 || sections.length === SCENE_SECTIONS.length
  const request: ActionRequest = {
    caller,
    // The user needs each capability listed, not just one of them; planBlank relies on this with
    // two.
    may: (...capabilities) => capabilities.every((capability) => hasCapability(policy, capability)),
    mayLoad: mayLoadConsoleScenes(policy),
    name: textOf(input.name).trim(),
    note: textOf(input.notes).trim().slice(0, NOTE_MAX),
    scene: textOf(input.scene).trim(),
    sections: isEverything ? undefined : sections,
    keepRouting: input.keep_routing === true,
  }
  return PLANNERS[kind](request, services)
}

/** The assistant's input is read leniently: what is missing is an empty text. */
export const textOf = (value: unknown): string => (value === undefined || value === null ? '' : String(value))

// Scenes on this computer

async function planSave(
  { may, name, note, sections }: ActionRequest,
  { linked, scenes, serial }: AiActions,
): Promise<ActionPlan> {
  // Rights come before the list is read, so a refusal tells nothing about which scenes exist.
  if (!may('scenes.manage')) return 'the signed-in user may not save scenes'
  if (!name) return 'a scene needs a name'
  if (name.length > SCENE_NAME_MAX) return `a scene name is at most ${SCENE_NAME_MAX} characters`
  const saved = await localScenes(scenes)
  if (!Array.isArray(saved)) return saved.error.message
  // Case is ignored: saving "intro" replaces "Intro", keeping its id but taking the new spelling.
  // With several of that name, the first in the list is taken.
  const replaced = saved.find((scene) => sameText(scene.name, name))
  const elsewhere = replaced && savedElsewhere(replaced, linked.getState(), serial())
  // One microphone's scene would turn into everybody's, and its button open them all.
  const strips = replaced?.scope.strips ?? 'all'
  // The order matters: scopeOf sets strips to 'all', and the strips of the replaced scene must
  // overwrite that.
  const scope = { ...scopeOf(sections), strips }
  const only = strips === 'all' ? '' : `, only of ${strips.map(stripDefaultLabel).join(', ')}`
  return {
    rows: [
      row(
        'scene',
        'Save the console as a scene on this computer',
        replaced
          ? `replaces the one saved ${dayAndMinute(replaced.updatedAt)}${elsewhere ? ` at ${elsewhere}` : ''}`
          : 'new',
        name,
      ),
      row(
        'includes',
        'Includes',
        '',
        (sections ? sectionNames(sections) : 'everything, including routing and effects') + only,
      ),
      ...(note ? [row('notes', 'Note', '', note)] : []),
    ],
    button: replaced ? 'Replace scene' : 'Save scene',
    isDestructive: replaced !== undefined,
    saves: { name, scope },
    // Only a replacement has an earlier state to compare with. A new scene is sent without id and
    // overwrite, so the request doesn't ask to replace anything.
    run: async () => {
      if (replaced && !(await isAsShown(replaced, scenes))) return CHANGED
      return told(
        await scenes.save({
          name,
          ...(note && { notes: note }),
          scope,
          ...(replaced && { id: replaced.id, overwrite: true }),
        }),
        (scene) =>
          `Saved “${scene.name}” on this computer${scene.paramCount ? ` (${scene.paramCount} settings)` : ''}.`,
      )
    },
  }
}

/**
 * `sections` narrows the recall. When it is undefined, the card speaks of everything the scene
 * holds, `sets` takes the scene's own sections, and the request carries no scope.
 */
async function planRecall(
  { may, scene, sections }: ActionRequest,
  { linked, scenes, serial }: AiActions,
): Promise<ActionPlan> {
  if (!may('scenes.recall')) return 'the signed-in user may not recall scenes'
  const found = await findScene(scene, scenes)
  if (typeof found === 'string') return found
  const { id, name } = found
  const elsewhere = savedElsewhere(found, linked.getState(), serial())
  return {
    rows: [
      row('scene', 'Recall a scene from this computer', 'the console as it is now', name),
      ...(await whichRow(found, scenes)),
      ...(elsewhere ? [row('desk', 'Saved at', '', elsewhere)] : []),
      row('includes', 'Changes', '', sections ? sectionNames(sections) : 'everything the scene holds'),
    ],
    button: 'Recall scene',
    isDestructive: true,
    sets: sections ?? found.scope.sections,
    run: async () => {
      if (!(await isAsShown(found, scenes))) return CHANGED
      // A scope of everything would also bring back what this scene was saved to leave alone.
      const recalled = await scenes.recall({ id, confirmed: true, ...(sections && { scope: scopeOf(sections) }) })
      if (!recalled.ok) return recalled
      // Both counts come from the service. With 12 changed and 3 skipped the message ends "12
      // settings changed, 3 left alone."; with none skipped the second part is left out.
      const { changed, skipped } = recalled.value
      const message = `Recalled “${name}”: ${changed} settings changed${skipped ? `, ${skipped} left alone` : ''}.`
      // Built by hand instead of with told, because the result of the recall has to travel along
      // with the message.
      return ok({ message, recalled: recalled.value })
    },
  }
}

/**
 * The scene is looked up before the new name is checked, so an unknown or ambiguous scene is
 * reported first. The final message takes the new name from the service's answer, not from the
 * request.
 */
async function planRename({ may, scene, name }: ActionRequest, { scenes }: AiActions): Promise<ActionPlan> {
  if (!may('scenes.manage')) return 'the signed-in user may not rename scenes'
  const found = await findScene(scene, scenes)
  if (typeof found === 'string') return found
  if (!name || name.length > SCENE_NAME_MAX) return `give the new name (at most ${SCENE_NAME_MAX} characters)`
  return {
    rows: [row('scene', 'Rename a scene on this computer', found.name, name)],
    button: 'Rename scene',
    isDestructive: false,
    run: async () =>
      (await isAsShown(found, scenes))
        ? told(await scenes.rename(found.id, name), (renamed) => `“${found.name}” is now “${renamed.name}”.`)
        : CHANGED,
  }
}

async function planDelete({ may, scene }: ActionRequest, { scenes }: AiActions): Promise<ActionPlan> {
  if (!may('scenes.manage')) return 'the signed-in user may not delete scenes'
  const found = await findScene(scene, scenes)
  if (typeof found === 'string') return found
  // Kept from planning, since the message is written when the scene is already gone.
  const { id, name } = found
  return {
    rows: [
      row('scene', 'Delete a scene from this computer', name, 'deleted for good'),
      ...(await whichRow(found, scenes)),
    ],
    button: 'Delete scene',
    isDestructive: true,
    run: async () =>
      (await isAsShown(found, scenes)) ? told(await scenes.delete(id, true), () => `Deleted “${name}”.`) : CHANGED,
  }
}

function planBlank({ may, mayLoad, keepRouting }: ActionRequest, { scenes }: AiActions): ActionPlan {
  // Both rights are needed: blanking changes the console, and it also saves the backup scene.
  if (!may('scenes.recall', 'scenes.manage')) return 'the signed-in user may not blank the console'
  return {
    rows: [
      row(
        'blank',
        'Blank the console',
        'the console as it is now',
        keepRouting || !mayLoad
          ? 'defaults, keeping the input patch, inserts, source names and preamps'
          : 'defaults, routing included',
      ),
      row('backup', 'Before it does', '', 'the current state is saved as a scene on this computer'),
    ],
    button: 'Blank console',
    isDestructive: true,
    sets: [],
    // The backup gets its name from the service, so it can be told only afterwards. There is no
    // saved scene to compare with, hence no isAsShown here.
    run: async () =>
      told(
        await scenes.blank({ keepRouting, confirmed: true }),
        ({ changed, backup }) =>
          `Console blanked (${changed} settings). How it was is saved as the scene “${backup.name}”: recall that to go back.`,
      ),
  }
}

/**
 * Gives either the list or the failure untouched; callers tell them apart with Array.isArray.
 * Scenes from other sources are left out, so the planners can't find or replace them.
 */
export async function localScenes(scenes: Pick<SceneService, 'list'>): Promise<SceneSummary[] | IpcFailure> {
  const listed = await scenes.list()
  return listed.ok ? listed.value.filter(({ source }) => source === 'local') : listed
}

/**
 * A returned text is a refusal that the planner passes on as its own answer; callers test for it
 * with typeof.
 */
async function findScene(wanted: string, scenes: AiActions['scenes']): Promise<SceneSummary | string> {
  if (!wanted) return 'say which scene'
  const saved = await localScenes(scenes)
  if (!Array.isArray(saved)) return saved.error.message
  // An id must match exactly, a name in any case. Two scenes called "Intro" and "intro" both match
  // "INTRO", which is refused below rather than guessed, while the id of one picks it alone.
  const [found, ...others] = saved.filter(({ id, name }) => id === wanted || sameText(name, wanted))
  if (!found) return `no scene called "${wanted}" is saved on this computer (see list_scenes)`
  if (others.length > 0) return `more than one scene is called "${wanted}": use its id (see list_scenes)`
  return found
}

/** Among others of its name: the assistant may have taken the whole song for its snippet. */
async function whichRow({ id, name, notes, updatedAt }: SceneSummary, scenes: AiActions['scenes']) {
  // Read again just to count namesakes. If that fails the row is merely missing: it helps to
  // recognise the scene and is no condition for the action.
  const saved = await localScenes(scenes)
  const isOneOfMany = Array.isArray(saved) && saved.some((each) => each.id !== id && sameText(each.name, name))
  const about = [notes, `changed ${dayAndMinute(updatedAt)}`].filter(Boolean).join(' · ')
  return isOneOfMany ? [row('which', 'Of several with this name', '', about)] : []
}

/** A card can wait for long: somebody may have saved his work into the scene since, or another scene under its name. */
async function isAsShown({ id, updatedAt }: SceneSummary, scenes: AiActions['scenes']): Promise<boolean> {
  // A list that can't be read counts as changed, so nothing is overwritten, recalled or deleted on
  // a guess. Both the id and the time of the last change must still match.
  const saved = await localScenes(scenes)
  return Array.isArray(saved) && saved.some((each) => each.id === id && each.updatedAt === updatedAt)
}

const CHANGED = fail('CONFLICT', 'Somebody has changed this scene since this was proposed: ask again')

// Scenes of the show on the console

function planLoad({ mayLoad, scene: wanted }: ActionRequest, { library }: AiActions): ActionPlan {
  if (!mayLoad) return 'the signed-in user may not load scenes'
  const obstacle = showObstacle(library)
  if (obstacle) return obstacle
  const { show, scenes } = library.getState()
  // One list of matches for each way of calling a scene, in the order of CALLED.
  const candidates = CALLED.map((called) => scenes.filter((scene) => sameText(called(scene), wanted)))
  // The first list with a match decides, and later ones are ignored. For "4", a scene named "4" in
  // place 7 wins over the one in place 4; only two scenes named "4" would be ambiguous.
  const [found, ...others] = candidates.find(({ length }) => length > 0) ?? []
  if (!found) return `the console’s show has no scene "${wanted}" (see list_scenes)`
  if (others.length > 0)
    return `more than one console scene is called "${wanted}": use its number and name, as in "${placeAndName(found)}"`
  const { index, name } = found
  return {
    rows: [
      row(
        'scene',
        `Load a scene from the console’s show${show ? ` ${show}` : ''}`,
        sceneNow(library),
        `${index} ${name}`,
      ),
    ],
    button: 'Load scene',
    isDestructive: true,
    // An index is only a place in the list, so the name and the show that the card displayed go
    // along with it.
    run: async () => told(await library.recall(index, true, name, show), () => `Loaded “${name}” on the console.`),
  }
}

/** What a scene may be called, the surest first: "4" is the cue of that name, though another has the fourth place. */
const CALLED: ((scene: ConsoleLibraryScene) => string)[] = [placeAndName, ({ name }) => name, ({ index }) => `${index}`]

/**
 * Makes the planner for one direction. The closure keeps the show and the active index of
 * planning, as "next" has a meaning only relative to those.
 */
function planStep(direction: 'next' | 'prev'): Planner {
  const word = direction === 'next' ? 'next' : 'previous'
  return ({ mayLoad }, { library }) => {
    if (!mayLoad) return 'the signed-in user may not load scenes'
    const obstacle = showObstacle(library)
    if (obstacle) return obstacle
    const state = library.getState()
    const { show, activeIndex, localScene } = state
    // May find nothing. The step is still proposed then, just without the row that says what it
    // loads.
    const target = sceneAhead(state, direction === 'next' ? 1 : -1)
    return {
      rows: [
        row('scene', 'Step through the console’s show', sceneNow(library), `the ${word} scene`),
        ...(target ? [row('target', 'Loads', '', `${target.index} ${target.name}`)] : []),
        // Whoever plays songs of this computer expects the next one of them.
        ...(localScene?.name ? [row('local', 'In place of', '', `${localScene.name}, a scene of this computer`)] : []),
      ],
      button: direction === 'next' ? 'Next scene' : 'Previous scene',
      isDestructive: true,
      run: async () => {
        // The refresh has to come before the comparison, which would otherwise set the remembered
        // state against itself. The step is sent only if show and place are unchanged.
        const now = await library.refresh()
        if (now.show !== show || now.activeIndex !== activeIndex) return MOVED_ON
        return told(await library.stepAndRead(direction, true), () => {
          // Read after the step, so it names where the console has arrived. Without a known scene
          // there, the message claims only that the step was sent.
          const name = loadedScene(library)
          return name === undefined ? 'Sent to the console.' : `The console is on “${name}”.`
        })
      },
    }
  }
}

type Library = Pick<ConsoleLibraryService, 'getState'>

/**
 * Gives the reason why nothing can be loaded, or undefined when there is none. An unsupported
 * console is named first, as opening a show would not help there.
 */
function showObstacle(library: Library): string | undefined {
  const { supported, showOpen } = library.getState()
  if (!supported) return 'this console’s scenes can’t be driven from here'
  return showOpen ? undefined : 'no show is open on the console'
}

/**
 * Undefined when no scene in the list has the active index. Callers compare with undefined, so a
 * scene with an empty name still counts as loaded.
 */
function loadedScene(library: Library): string | undefined {
  const { scenes, activeIndex } = library.getState()
  return scenes.find(({ index }) => index === activeIndex)?.name
}

/** Beside "the next scene" the name alone would be taken for that one's. */
function sceneNow(library: Library): string {
  const name = loadedScene(library)
  return name === undefined ? 'none loaded' : `now ${name}`
}

// Two desks

function planSwitch({ caller, may }: ActionRequest, { linked }: AiActions): ActionPlan {
  // Comes before the rights: no capability lets another caller than the application's own window
  // do this, since the window carries out the switch.
  if (caller !== OWN_WINDOW) return 'switching desks is done on the computer running Corvane, not from a tablet'
  if (!may('connection.manage')) return 'the signed-in user may not switch desks'
  const { settings, connection } = linked.getState()
  const { label, primaryLabel } = settings
  // Checked before the connection, so that a desk that isn't linked is not reported as merely
  // disconnected.
  if (!linkedTarget(settings)) return 'no second desk is linked'
  if (connection.status !== 'connected') return `${label} isn’t connected, so control can’t move to it`
  const name = connection.identity?.name
  return {
    rows: [row('desk', 'Switch control to the linked desk', primaryLabel, name ? `${label} (${name})` : label)],
    button: 'Switch desks',
    isDestructive: false,
    // The window does it as its own button would: it also remembers the desk for the next start.
    run: async () => ok({ message: `Switching control to ${label}.`, client: 'swapDesks' as const }),
  }
}

/**
 * An empty `from` is used where the row only informs and there is no earlier value to show.
 */
const row = (key: string, label: string, from: string, to: string): AiProposalRow => ({ key, label, from, to })

/** The next scene would be another one than the card means. */
const MOVED_ON = fail('CONFLICT', 'The console has moved on since this was proposed, so nothing was loaded. Ask again')

/**
 * A failure is passed on as it is, and `tell` runs only on success, so it can rely on the value.
 */
const told = <T>(result: IpcResult<T>, tell: (value: T) => string): IpcResult<ActionOutcome> =>
  result.ok ? ok({ message: tell(result.value) }) : result

/**
 * Ignores case and nothing else: spaces inside a name count, and the ends of the wanted text were
 * trimmed in planAction.
 */
const sameText = (a: string, b: string) => a.toLowerCase() === b.toLowerCase()

/**
 * An undefined argument takes the default, which is how "everything" becomes the full list. The
 * list is copied so that the shared constant isn't handed out.
 */
const scopeOf = (sections: SceneSection[] = [...SCENE_SECTIONS]): SceneScope => ({ sections, strips: 'all' })

/**
 * Being a Record over SceneSection, it stops compiling when a section is added without a text for
 * the card.
 */
const SECTION_NAMES: Readonly<Record<SceneSection, string>> = {
  config: 'config',
  mix: 'faders, mutes and pans',
  preamp: 'preamps',
  gate: 'gates',
  eq: 'EQ',
  dyn: 'dynamics',
  sends: 'sends',
  routing: 'routing',
  fx: 'effects',
}

/**
 * Keeps the order given: ["fx", "eq"] reads "effects, EQ".
 */
const sectionNames = (sections: readonly SceneSection[]) => sections.map((section) => SECTION_NAMES[section]).join(', ')
