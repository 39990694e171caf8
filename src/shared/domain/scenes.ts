import type { EntityId, StripId } from './entities'
import type { ParamKey, ParamValues } from './params'

export type SceneSource = 'local' | 'console'

/** Every list of sections keeps this order. */
export const SCENE_SECTIONS = ['config', 'mix', 'preamp', 'gate', 'eq', 'dyn', 'sends', 'routing', 'fx'] as const
export type SceneSection = (typeof SCENE_SECTIONS)[number]

/** What a scene stores, or what a recall touches. */
export interface SceneScope {
  sections: SceneSection[]
  strips: 'all' | StripId[]
}

/** With another song's mix on, nothing of the one before is waited for any more. */
export const setsWholeMix = ({ sections, strips }: SceneScope): boolean => strips === 'all' && sections.includes('mix')

export const FULL_SCENE_SCOPE: SceneScope = { sections: [...SCENE_SECTIONS], strips: 'all' }

export interface SceneSummary {
  id: string
  name: string
  source: SceneSource
  notes?: string
  /** Wall clock, in ms since 1970. */
  createdAt: number
  updatedAt: number
  /** The console that it was taken from. */
  consoleSerial?: string
  paramCount?: number
  scope: SceneScope
}

export interface LocalScene extends SceneSummary {
  source: 'local'
  values: ParamValues
}

/** For who may load whole scenes: the news that follows takes the place of this. */
export const SCENE_CUT_OFF =
  'The console stopped answering before everything was written. Once it is back, you will read here what is missing.'

/** What a console holds only in part, since it fell silent meanwhile. */
export interface UnfinishedScene {
  /** Absent for a console that was being blanked. */
  name?: string
  /** So many settings stand otherwise. None in the news that all of it is there after all. */
  missing: number
  /** Strips that stand otherwise, since somebody has set them at the console meanwhile. */
  left?: EntityId[]
  /** What finishing it would do. */
  effects?: RecallEffects
}

/** What a recall would change now that nobody thinks of who asks for the next song's mix. */
export interface RecallEffects {
  /** Strips that get another input, and outputs that get another source. */
  patched: EntityId[]
  /** Strips whose 48 V goes on. */
  powered: EntityId[]
  /** Strips whose 48 V goes off: a condenser would be dead. */
  unpowered: EntityId[]
  /** Inputs that keep their 48 V though no strip plays them any more: the next band's ribbon would get it. */
  leftPowered: EntityId[]
  /** Strips whose microphone gets another gain, also where it comes from another strip. */
  gains: EntityId[]
  /** Buses, mains, matrices and DCAs that sound otherwise. */
  masters: EntityId[]
  /** Mixes that are sent something else. */
  mixes: EntityId[]
  /** Groups, mixes and inputs that let something be heard again, by their mute, their fader or their members. */
  opened: EntityId[]
  /** The other way round: the scene was saved in a break. */
  silenced: EntityId[]
  /** Mixes that nobody plays in any more: the bass player's ears, or an echo between two songs. */
  emptied: EntityId[]
  /** Buses that are sent to the mains again. */
  toMains: EntityId[]
  /** Inputs that leave the mains while another mix still has them. */
  offMains: EntityId[]
  /** Inputs that are heard already, and then much louder; and buses that are sent to the mains so. */
  raised: EntityId[]
  /** Inputs that are silent then, and whose fader somebody has pulled down: once opened they would be as loud as before. */
  raisedUnheard: EntityId[]
  /** Inputs whose fader goes down, while the hall still has something of them. */
  lowered: EntityId[]
  /** Outputs of a stage or the desk itself that play an input from then on, past every mute of its strip. */
  straight: EntityId[]
  /** Inputs that jump to another side: half of the hall would lose the speaker. */
  panned: EntityId[]
  /** Mute groups and DCAs that get other members: one that has none mutes nothing. */
  regrouped: EntityId[]
  /**
   * Mixes that get another EQ, and inputs whose EQ somebody has set since the last scene, which had it as this one has:
   * a wedge or a microphone rings again.
   */
  equalized: EntityId[]
  /**
   * Mixes that get another compressor, and inputs whose gate or compressor somebody has set since then: a voice that it held
   * down would be much louder.
   */
  dynamics: EntityId[]
  /** Mixes that get or lose another effect than an EQ. */
  inserts: EntityId[]
  /** Strips and inputs that get another name: whose microphone it is now nobody would know. */
  renamed: EntityId[]
  /** Strips and outputs that play an oscillator from then on: it was on when the scene was saved, or is on now. */
  oscillators: EntityId[]
}

/** What the scene would do to the user's strips and mixes, and doesn't, since he may not: he would take the laptop for muted. */
export interface RecallLeaves
  extends Pick<
    RecallEffects,
    'opened' | 'silenced' | 'offMains' | 'raised' | 'lowered' | 'patched' | 'gains' | 'powered' | 'unpowered'
  > {
  /** Those that some mix hears, and the scene would bring to the mains. */
  notInMains: EntityId[]
  /** Those that keep another name, also where the recall leaves out the names of their inputs. */
  renamed: EntityId[]
  /** Those that keep their source, which may be none. */
  outputs: EntityId[]
  /** Those that keep what others' strips send to them, though he may set that by hand. */
  mixes: EntityId[]
}

/** What a recall does for whoever asks. */
export interface RecallForecast extends RecallEffects {
  leaves?: RecallLeaves
  /** Others' microphones stay as they are, though the scene has some of them otherwise. */
  leavesOthers: boolean
  /** On the clock of the computer that keeps the scenes. */
  comparedAt: number
}

export interface SceneRecallResult {
  sceneId: string
  /** Values written. */
  changed: number
  /** Values outside the scope, not permitted, or absent from this console. */
  skipped: number
  /** Values that the console goes on holding differently, since this user may not change them. */
  withheld: number
  /** Mute groups that stay on or off though the scene has them otherwise. */
  groupsLeft?: EntityId[]
  leaves?: RecallLeaves
  /** Of the user's own strips, those whose gain or 48 V stays as it is, since others' play the same input. */
  preampsLeft?: StripId[]
  /** Levels, mutes and sends that hands were on as the scene came, and that stay otherwise than it has them. */
  leftToHands?: readonly ParamKey[]
  /** What was still missing of the scene before it, and doesn't come any more. */
  neverArrived?: UnfinishedScene
  durationMs: number
}
