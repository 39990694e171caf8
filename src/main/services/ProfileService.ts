import { createDefaultProfile } from '../../shared/defaults/profile'
import type { ConnectionTarget, ConsoleIdentity } from '../../shared/domain/console'
import { withAnswering } from '../../shared/domain/savedConsoles'
import { type SentProfile, withKnown } from '../../shared/domain/sentProfile'
import type { ImportedProfile, ProfileLayouts } from '../../shared/ipc/records'
import { fail, type IpcFailure, type IpcResult, ok, type Unsubscribe } from '../../shared/ipc/results'
import {
  ADMIN_POLICY,
  type Capability,
  hasCapability,
  type PermissionPolicy,
} from '../../shared/permissions/permissions'
import type { Widget } from '../../shared/schemas/layout'
import type { Profile, ProfileSummary, UserAccount } from '../../shared/schemas/profile'
import { createId } from '../../shared/utils/createId'
import { Emitter } from '../../shared/utils/Emitter'
import { sameContent } from '../../shared/utils/sameContent'
import { uniqueName } from '../../shared/utils/uniqueName'
import type { CategoryLogger } from '../logging/Logger'
import { absentWhenMissing, absentWhenUnreadable, PersistenceError } from '../persistence/JsonFileStore'
import type { ProfileRepository } from '../persistence/ProfileRepository'
import { readProfile } from '../persistence/readProfile'
import { PinGuard } from './PinGuard'
import { hashPin } from './pinHash'
import {
  hasWayBack,
  NO_WAY_BACK,
  PROFILE_FILE_MAX_BYTES,
  profileFileName,
  profileFileText,
  readProfileFile,
} from './profileFile'
import { refuseWithout } from './refuseWithout'
import { TaskChain } from './TaskChain'

/** What windows and tablets see in place of a PIN's hash. */
const PIN_SET_MARKER = 'set'

/** Both yield undefined when the engineer cancels, and fail when the file can't be read or written. */
export interface FileDialogs {
  /** The text of the chosen file. One that is larger fails unread. */
  openJson(title: string, maxBytes: number): Promise<string | undefined>
  /** The path that the contents were written to. */
  saveJson(title: string, defaultName: string, contents: string): Promise<string | undefined>
}

/**
 * The stored profiles and the active one with its users. Rights are those of the computer's active user:
 * tablets don't manage profiles.
 */
export class ProfileService {
  readonly #repository: ProfileRepository
  readonly #dialogs: FileDialogs
  readonly #log: CategoryLogger
  readonly #version: string
  readonly #now: () => number
  readonly #pins: PinGuard
  readonly #changes = new Emitter<Profile>()
  /** A change made while another is being written would otherwise start from the old profile and undo it. */
  readonly #writes = new TaskChain()
  #active: Profile | undefined
  #isStandIn = false

  constructor(
    repository: ProfileRepository,
    dialogs: FileDialogs,
    log: CategoryLogger,
    version: string,
    now: () => number = Date.now,
  ) {
    this.#repository = repository
    this.#dialogs = dialogs
    this.#log = log
    this.#version = version
    this.#now = now
    this.#pins = new PinGuard(log)
  }

  /** Once, before any other service needs a policy. */
  async init(): Promise<Profile> {
    const lastId = await this.#repository.getActiveId()
    const last = lastId === undefined ? undefined : await this.#load(lastId)
    const profile = last ?? (await this.#fallBack(lastId))
    this.#active = profile
    this.#isStandIn = !last
    this.#log.info('Profile loaded', { id: profile.id, name: profile.name })
    return profile
  }

  getActive(): Profile {
    if (!this.#active) throw new Error('ProfileService not initialised')
    return this.#active
  }

  /** The last profile could not be opened at this start, and nobody has chosen the one in its place, or its users. */
  get isStandIn(): boolean {
    return this.#isStandIn
  }

  activePolicy(): PermissionPolicy {
    if (!this.#active) return ADMIN_POLICY
    const { users, activeUserId } = this.#active
    return (users.find(({ id }) => id === activeUserId) ?? users[0])?.policy ?? ADMIN_POLICY
  }

  /** The active profile, after every change of it. */
  onChanged(listener: (profile: Profile) => void): Unsubscribe {
    return this.#changes.on(listener)
  }

  /** The profile as it may leave the main process. */
  forRenderer(profile: Profile): Profile {
    return {
      ...profile,
      users: profile.users.map((user) => (hasPin(user) ? { ...user, pinHash: PIN_SET_MARKER } : user)),
    }
  }

  async list(): Promise<IpcResult<ProfileSummary[]>> {
    return ok(await this.#repository.list())
  }

  /** To tell what changes with it, which takes none of its layouts. */
  async get(id: string): Promise<IpcResult<Profile>> {
    const profile = await this.#repository.get(id).catch(absentWhenUnreadable)
    return profile ? ok({ ...profile, layouts: [] }) : fail('NOT_FOUND', 'Profile not found')
  }

  /** Whoever deletes a scene seldom thinks of the volunteer whose page has a button for it, perhaps in another profile. */
  async getLayoutsWith(sceneId: string): Promise<IpcResult<ProfileLayouts[]>> {
    const active = this.getActive()
    const found: ProfileLayouts[] = [{ layouts: layoutsWith(active, sceneId) }]
    for (const { id, name } of await this.#repository.list()) {
      const other = id === active.id ? undefined : await this.#repository.get(id).catch(absentWhenUnreadable)
      if (other) found.push({ profile: name, layouts: layoutsWith(other, sceneId) })
    }
    return ok(found.filter(({ layouts }) => layouts.length > 0))
  }

  /** Who would start a profile with this PIN, by his id. It is not activated: he may be one who can't leave it again. */
  async findStartUser(id: string, pin: string): Promise<IpcResult<string>> {
    const profile = await this.#repository.get(id).catch(absentWhenUnreadable)
    if (!profile) return fail('NOT_FOUND', 'Profile not found')
    const start = await this.#startAs(profile, pin, { onlyAsks: true })
    return start.ok ? ok(start.value.id) : start
  }

  /** Where every user has a PIN, one of theirs opens it. */
  activate(id: string, pin?: string): Promise<IpcResult<Profile>> {
    return this.#writes.run(async () => {
      const refusal = this.#refuse('profiles.manage')
      if (refusal) return refusal
      const stored = await this.#repository.get(id).catch((err) => {
        this.#log.warn('Profile could not be activated', { id, err })
      })
      if (!stored) return fail('NOT_FOUND', 'Profile not found')
      if (!hasWayBack(stored)) return NO_WAY_BACK
      const start = await this.#startAs(stored, pin)
      if (!start.ok) return start
      const profile = { ...stored, activeUserId: start.value.id }
      await this.#rememberActive(profile, stored)
      this.#log.info('Profile activated', { id, name: profile.name })
      return ok(this.#setActive(profile))
    })
  }

  /** Each part of the active profile needs a right of its own, so that a musician may still set the bank size. */
  save(input: unknown): Promise<IpcResult<Profile>> {
    return this.#writes.run(async () => {
      const sent = (input ?? {}) as SentProfile
      const isActive = sent.id === this.#active?.id
      const stored = isActive ? this.#active : await this.#repository.get(String(sent.id)).catch(absentWhenMissing)
      const whole = withKnown(sent, stored)
      // Whoever changed an older one would take back what others have saved since.
      if (!whole || (isActive && whole.updatedAt !== stored?.updatedAt))
        return fail('CONFLICT', 'The profile has been changed meanwhile; try again')
      const read = await readProfile(whole, stored?.layouts)
      if (!read.success) return fail('VALIDATION', 'Profile is invalid', read.error.issues)
      const users = withStoredPins(read.data.users, stored?.users)
      const profile = { ...read.data, users, updatedAt: this.#stampAfter(stored) }
      const refusal =
        isActive && stored ? this.#refuseChanges(stored, profile) : this.#refuseSavingAnother(stored, profile)
      if (refusal) return refusal
      await this.#repository.save(profile)
      return ok(isActive ? this.#setActive(profile) : profile)
    })
  }

  /** For the next start, where no window does it. */
  rememberConsole(target: ConnectionTarget, identity?: ConsoleIdentity): Promise<void> {
    return this.#writes.run(() =>
      this.#remember(async () => {
        const connections = withAnswering(this.getActive().connections, { target, identity, at: this.#now() })
        this.#setActive(await this.#saveActive({ connections }))
      }),
    )
  }

  /** A copy takes everything over, users with their PINs included. The new profile is not activated. */
  create(name: string, copyFromId?: string): Promise<IpcResult<Profile>> {
    return this.#writes.run(async () => {
      const refusal = this.#refuse('profiles.manage')
      if (refusal) return refusal
      const trimmed = name.trim()
      if (!trimmed) return fail('VALIDATION', 'A profile needs a name')
      const fresh = createDefaultProfile(createId(), trimmed, this.#now())
      const source =
        copyFromId === undefined ? fresh : await this.#repository.get(copyFromId).catch(absentWhenUnreadable)
      if (!source) return fail('NOT_FOUND', 'Source profile not found')
      const { id, createdAt, updatedAt } = fresh
      const profile = { ...source, id, name: trimmed, createdAt, updatedAt }
      await this.#repository.save(profile)
      this.#log.info('Profile created', { id, name: trimmed })
      return ok(profile)
    })
  }

  delete(id: string): Promise<IpcResult<void>> {
    return this.#writes.run(async () => {
      const refusal = this.#refuse('profiles.manage')
      if (refusal) return refusal
      if (id === this.#active?.id) return fail('CONFLICT', 'Cannot delete the active profile')
      await this.#repository.remove(id)
      this.#log.info('Profile deleted', { id })
      return ok()
    })
  }

  /** Yields null when the dialog was cancelled. */
  async importFromFile(): Promise<IpcResult<ImportedProfile | null>> {
    const refusal = this.#refuse('profiles.manage', 'users.manage')
    if (refusal) return refusal
    const text = await this.#dialogs.openJson('Import profile', PROFILE_FILE_MAX_BYTES)
    if (text === undefined) return ok(null)
    const file = await readProfileFile(text)
    if (!file.ok) return file
    const { profile: imported, leftOut } = file.value
    return this.#writes.run(async () => {
      const free = (await this.#isFree(imported.id)) ? imported : renamedImport(imported)
      const profile = { ...free, name: uniqueName(free.name, await this.#repository.list()) }
      await this.#repository.save(profile)
      const { id, name } = profile
      this.#log.info('Profile imported', { id, name, leftOut })
      return ok({ id, name, leftOut })
    })
  }

  /** Yields the written file's path, or null when the dialog was cancelled. */
  async exportToFile(id: string): Promise<IpcResult<string | null>> {
    const refusal = this.#refuse('profiles.manage')
    if (refusal) return refusal
    const profile = await this.#repository.get(id).catch(absentWhenUnreadable)
    if (!profile) return fail('NOT_FOUND', 'Profile not found')
    const text = profileFileText(profile, this.#now(), this.#version)
    const path = await this.#dialogs.saveJson('Export profile', profileFileName(profile), text)
    if (path === undefined) return ok(null)
    this.#log.info('Profile exported', { id, path })
    return ok(path)
  }

  /** Anyone at the computer may become a user without a PIN, or one whose PIN they know. */
  switchUser(userId: string, pin?: string): Promise<IpcResult<Profile>> {
    return this.#writes.run(async () => {
      const user = await this.checkUser(userId, pin)
      if (!user.ok) return user
      const profile = { ...this.getActive(), activeUserId: userId, updatedAt: this.#stampAfter(this.#active) }
      await this.#remember(() => this.#repository.save(profile))
      this.#log.info('Switched user', { userId, role: user.value.policy.role })
      return ok(this.#setActive(profile))
    })
  }

  /** Wrong PINs count under the lock key, so that tablets can't lock the computer out. */
  checkUser(userId: string, pin?: string, lockKey = userId, maxLockMs?: number): Promise<IpcResult<UserAccount>> {
    return this.#pins.inTurn(lockKey, async () => {
      const user = this.getActive().users.find(({ id }) => id === userId)
      if (!user) return fail('NOT_FOUND', 'User not found')
      return hasPin(user) ? this.#pins.find([user], pin, lockKey, { maxLockMs }) : ok(user)
    })
  }

  /** Who a new tablet starts as; absent when everyone has a PIN. */
  defaultUserId(): string | undefined {
    return startUserOf(this.getActive())?.id
  }

  /** Null clears the PIN. */
  setUserPin(userId: string, pin: string | null): Promise<IpcResult<Profile>> {
    return this.#writes.run(async () => {
      if (!this.#holds('users.manage')) return fail('PERMISSION_DENIED', 'Only administrators can change PINs')
      const { users } = this.getActive()
      if (!users.some(({ id }) => id === userId)) return fail('NOT_FOUND', 'User not found')
      const pinHash = pin === null ? undefined : await hashPin(pin)
      const profile = await this.#saveActive({
        users: users.map((user) => (user.id === userId ? withPinHash(user, pinHash) : user)),
      })
      this.#log.info(pin === null ? 'User PIN cleared' : 'User PIN set', { userId })
      return ok(this.#setActive(profile))
    })
  }

  async #startAs(
    profile: Profile,
    pin: string | undefined,
    how: { onlyAsks?: boolean } = {},
  ): Promise<IpcResult<UserAccount>> {
    const startUser = startUserOf(profile)
    if (startUser) return ok(startUser)
    if (pin === undefined) return fail('PERMISSION_DENIED', EVERY_USER_HAS_A_PIN)
    const lockKey = `profile:${profile.id}`
    return this.#pins.inTurn(lockKey, () => this.#pins.find(profile.users, pin, lockKey, how))
  }

  /** Never twice the same: it tells one state of a profile from the next. */
  #stampAfter(stored: Profile | undefined): number {
    return Math.max(this.#now(), (stored?.updatedAt ?? 0) + 1)
  }

  async #load(id: string): Promise<Profile | undefined> {
    try {
      return await this.#repository.get(id)
    } catch (err) {
      this.#log.error('Active profile could not be loaded; falling back', { id, err })
      return undefined
    }
  }

  async #fallBack(lastId: string | undefined): Promise<Profile> {
    let stored: Profile | undefined
    for (const { id } of await this.#repository.list()) stored ??= await this.#load(id)
    const found = stored ?? createDefaultProfile(createId(), 'Default', this.#now())
    const profile = { ...found, activeUserId: startUserOf(found)?.id ?? found.activeUserId }
    if (!this.#repository.isLastActiveUnread(lastId)) await this.#rememberActive(profile, stored)
    return profile
  }

  #rememberActive(profile: Profile, stored: Profile | undefined): Promise<void> {
    return this.#remember(async () => {
      if (!sameContent(profile, stored)) await this.#repository.save(profile)
      await this.#repository.setActiveId(profile.id)
    })
  }

  /** For the next start. This one goes on without it: a show doesn't wait for room on a disk. */
  async #remember(write: () => Promise<void>): Promise<void> {
    try {
      await write()
    } catch (err) {
      this.#log.error('Who works with which profile could not be saved', { err })
    }
  }

  /** In memory only once it has been written. To be called in turn. */
  async #saveActive(changes: Partial<Profile>): Promise<Profile> {
    const profile = { ...this.getActive(), ...changes, updatedAt: this.#stampAfter(this.#active) }
    await this.#repository.save(profile)
    return profile
  }

  #setActive(profile: Profile): Profile {
    this.#active = profile
    this.#changes.emit(profile)
    return profile
  }

  /** A profile of a newer release is in no list, and an import would replace it. */
  async #isFree(id: string): Promise<boolean> {
    return this.#repository.get(id).then(
      () => false,
      (error) => {
        if (!(error instanceof PersistenceError)) throw error
        return error.code === 'NOT_FOUND'
      },
    )
  }

  #holds(capability: Capability): boolean {
    return hasCapability(this.activePolicy(), capability)
  }

  #refuse(...needed: Capability[]): IpcFailure | undefined {
    return refuseWithout(needed, this.activePolicy(), this.#log, 'Denied profile action')
  }

  #refuseSavingAnother(stored: Profile | undefined, profile: Profile): IpcFailure | undefined {
    const usersChanged = !sameContent(stored?.users, profile.users)
    return usersChanged ? this.#refuse('profiles.manage', 'users.manage') : this.#refuse('profiles.manage')
  }

  #refuseChanges(active: Profile, profile: Profile): IpcFailure | undefined {
    const changed = GUARDED_PARTS.filter(({ part }) => !sameContent(part(active), part(profile)))
    const refusal = this.#refuse(...changed.map(({ needs }) => needs))
    if (refusal) return refusal
    if (!sameContent(active.users, profile.users)) {
      if (!this.#holds('users.manage')) {
        this.#log.warn('Rejected profile save that modified users without permission')
        return fail('PERMISSION_DENIED', 'Only administrators can change users and permissions')
      }
      if (!hasWayBack(profile)) return fail('VALIDATION', 'At least one administrator who can manage users must remain')
    }
    if (profile.activeUserId !== active.activeUserId)
      return fail('VALIDATION', 'Use switchUser to change the active user')
    return undefined
  }
}

const EVERY_USER_HAS_A_PIN = 'Every user of that profile has a PIN; one of them is needed to switch to it'

/** The first missing right of this order is the one that is reported. */
const GUARDED_PARTS: readonly { needs: Capability; part: (profile: Profile) => unknown }[] = [
  { needs: 'layouts.edit', part: ({ layouts }) => layouts },
  { needs: 'themes.edit', part: ({ themes, activeThemeId }) => [themes, activeThemeId] },
  { needs: 'connection.manage', part: ({ connections }) => connections },
  { needs: 'profiles.manage', part: ({ name }) => name },
  { needs: 'settings.edit', part: ({ preferences: { mixerBankSize: _, ...guarded } }) => guarded },
  { needs: 'settings.edit', part: ({ mixerButtons }) => mixerButtons },
]

const layoutsWith = ({ layouts }: Profile, sceneId: string): string[] =>
  layouts
    .filter(({ pages }) => pages.some(({ widgets }) => widgets.some((widget) => recalls(widget, sceneId))))
    .map(({ name }) => name)

const recalls = (widget: Widget, sceneId: string): boolean =>
  (widget.type === 'sceneButton' && widget.sceneId === sceneId) ||
  (widget.type === 'button' && widget.action.kind === 'recallScene' && widget.action.sceneId === sceneId)

const hasPin = (user: UserAccount): user is UserAccount & { pinHash: string } => user.pinHash !== undefined

/** Who the computer runs as without asking for a PIN. */
function startUserOf({ users, activeUserId }: Profile): UserAccount | undefined {
  const open = users.filter((user) => !hasPin(user))
  return open.find(({ id }) => id === activeUserId) ?? open[0]
}

/** Hashes never come from outside, where only the marker is known: a planted one would open every account. */
function withStoredPins(users: readonly UserAccount[], stored: readonly UserAccount[] = []): UserAccount[] {
  return users.map((user) => withPinHash(user, stored.find(({ id }) => id === user.id)?.pinHash))
}

function withPinHash({ pinHash: _, ...user }: UserAccount, pinHash: string | undefined): UserAccount {
  return pinHash === undefined ? user : { ...user, pinHash }
}

/** Names have at most 64 characters. */
const renamedImport = (profile: Profile): Profile => ({
  ...profile,
  id: createId(),
  name: `${profile.name.slice(0, 53).trimEnd()} (imported)`,
})
