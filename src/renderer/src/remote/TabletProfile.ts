import { type SentProfile, withKnown } from '../../../shared/domain/sentProfile'
import { fail, type IpcResult, ok } from '../../../shared/ipc/results'
import type { Preferences, Profile } from '../../../shared/schemas/profile'
import { sameContent } from '../../../shared/utils/sameContent'
import { hostNoun } from '../state/tabletMode'
import type { TextStorage } from '../utils/textStorage'

/** How the pages look and feel is up to each tablet, and so is the theme. All else is changed on the computer. */
const OWN_PREFERENCES = [
  'stripWidth',
  'mixerBankSize',
  'touchMode',
  'faderFineRatio',
  'showLatency',
  'meterFps',
] as const satisfies readonly (keyof Preferences)[]

const OWN_SETTINGS_KEY = 'corvane.remote.prefs'

interface OwnSettings {
  preferences?: Partial<Preferences>
  activeThemeId?: string
}

/** The profile that everybody on the computer shares, with this tablet's own settings laid over it. */
export class TabletProfile {
  readonly #storage: TextStorage
  /** As the computer sent it last. */
  #shared: Profile | undefined

  constructor(storage: TextStorage) {
    this.#storage = storage
  }

  /** As this tablet shows it. */
  get latest(): Profile | undefined {
    return this.#shared && this.take(this.#shared)
  }

  /** Yields the profile as this tablet shows it. */
  take(shared: Profile): Profile {
    this.#shared = shared
    const { preferences, activeThemeId } = this.#readOwn()
    const hasTheme = shared.themes.some(({ id }) => id === activeThemeId)
    return {
      ...shared,
      preferences: { ...shared.preferences, ...preferences },
      ...(activeThemeId !== undefined && hasTheme && { activeThemeId }),
    }
  }

  /** Keeps what is this tablet's own. The consoles that it has used are for the computer to remember. */
  save(sent: SentProfile): IpcResult<Profile> {
    const shown = this.latest
    const next = withKnown(sent, shown)
    if (!this.#shared || !shown || !next) return notOnTablet()
    const { activeThemeId, connections, updatedAt } = shown
    const preferences = { ...next.preferences, ...ownPart(shown.preferences) }
    if (!sameContent({ ...next, activeThemeId, connections, updatedAt, preferences }, shown)) {
      const message = `This setting is shared by everyone using the profile: change it in Corvane on the ${hostNoun()}`
      return fail('PERMISSION_DENIED', message)
    }
    const own: OwnSettings = { preferences: ownPart(next.preferences), activeThemeId: next.activeThemeId }
    this.#storage.write(OWN_SETTINGS_KEY, JSON.stringify(own))
    return ok(this.take(this.#shared))
  }

  #readOwn(): OwnSettings {
    try {
      return JSON.parse(this.#storage.read(OWN_SETTINGS_KEY) ?? '{}') ?? {}
    } catch {
      return {} // damaged: the computer's settings are good enough
    }
  }
}

/** The answer to everything that is done on the computer alone. */
export const notOnTablet = () =>
  fail('PERMISSION_DENIED', `Not available on a tablet: use Corvane on the ${hostNoun()}`)

const ownPart = (preferences: Preferences): Partial<Preferences> =>
  Object.fromEntries(OWN_PREFERENCES.map((name) => [name, preferences[name]]))
