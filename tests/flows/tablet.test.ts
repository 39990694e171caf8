/*
 * Plays whole evenings between a computer, an emulated desk and a tablet's browser: pairing,
 * signing in, permissions, removal and a network that fails. Most steps go through the tablet's
 * page, but some write to its socket directly, to send what no control would offer. The outcome is
 * read at the desk, which shows what really got through, and not just what the tablet believes.
 * Each test opens its own venue, and a tablet has to be paired before a user can sign in on it.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { buildWingBindings } from '../../src/main/protocol/wing/bindings'
import { userWith } from '../../src/main/remote/testing/tabletOffice'
import type { ParamDescriptor, ParamValue } from '../../src/shared/domain/params'
import type { CorvaneApi } from '../../src/shared/ipc/api'
import { IPC_CHANNELS } from '../../src/shared/ipc/operations'
import type { ConsoleSnapshot } from '../../src/shared/ipc/records'
import type { IpcResult } from '../../src/shared/ipc/results'
import type { ClientMessage, ServerMessage } from '../../src/shared/ipc/tabletProtocol'
import { SMALL_CONSOLE } from '../../tools/wing-emulator/startOnFreePorts'
import { COMPUTER, openTablet, openVenue, pair, signIn, tap } from '../venue'

declare const corvane: CorvaneApi
/** The socket of the tablet's page. */
declare const link: WebSocket

/** Whatever a browser can send, also what no control of the page would. */
const say = (tablet: Page, message: ClientMessage) =>
  tablet.evaluate((text) => link.send(text), JSON.stringify(message))

/**
 * Calls the computer over the page's own socket and waits for the answer with the same id. There
 * is no timeout: while the network is away the promise stays open. The type of the value is the
 * caller's word and isn't checked.
 */
const ask = <T>(tablet: Page, ch: string, ...args: unknown[]): Promise<IpcResult<T>> =>
  tablet.evaluate(
    ([channel, given]) =>
      new Promise<IpcResult<unknown>>((resolve) => {
        const id = Math.random()
        const heard = new AbortController()
        const hear = (event: Event) => {
          const { data } = event as MessageEvent
          // Level meters come over the same socket as binary data, which can't be parsed as JSON
          // and is passed over.
          const message: ServerMessage | undefined = typeof data === 'string' ? JSON.parse(data) : undefined
          if (message?.t !== 'res' || message.id !== id) return
          // Takes both listeners off at once, so that repeated calls leave none behind on the
          // socket.
          heard.abort()
          resolve(message.r)
        }
        // Answers may arrive as ordinary messages or as "fetched" events on the same object, so
        // both are listened to. This happens before sending, so no answer can slip by.
        for (const kind of ['message', 'fetched']) link.addEventListener(kind, hear, { signal: heard.signal })
        link.send(JSON.stringify({ t: 'call', id, ch: channel, args: given }))
      }),
    [ch, args] as const,
  ) as Promise<IpcResult<T>>

test('a tablet pairs, works as its user, comes back after a restart of the computer, and is removed', async () => {
  const venue = await openVenue(userWith('anna', { role: 'engineer' }))
  const { desk } = venue
  const tablet = await openTablet(venue.address)
  // Makes sure the rest runs under a real tablet's conditions: browsers withhold some interfaces
  // from pages that aren't in a secure context.
  expect(await tablet.evaluate(() => isSecureContext)).toBe(false)
  expect(await tablet.getByLabel('Name for this tablet').inputValue()).toBe('iPad')
  // The answer is laid ready before the tap; here it is the one that refuses.
  await venue.app.answer({ response: 1 })
  await tap(tablet, `Pair with the ${COMPUTER}`)
  await tablet.getByText(`The ${COMPUTER} refused the pairing.`).waitFor()
  await pair(tablet, venue)
  await signIn(tablet, 'ANNA')

  // A solo set at the desk lights up here, and is taken off again from here.
  desk.surfaceSet('/ch/2/$solo', 1)
  await tap(tablet, 'Clear solo')
  await expect.poll(() => desk.getValue('/ch/2/$solo')).toBe(0)
  // The outer list holds the arguments of the call, and its one argument is itself a list of
  // changes.
  await say(tablet, { t: 'send', ch: IPC_CHANNELS.setParams, args: [[{ key: 'ch.1/fader', value: -5 }]] })
  await expect.poll(() => desk.getValue('/ch/1/fdr')).toBe(-5)
  const levels = await tablet.evaluate(
    () =>
      new Promise<number[]>((resolve) => {
        link.addEventListener('message', ({ data }) => {
          // The levels start 8 bytes into the message. Only the first binary message counts, as a
          // promise resolves once.
          if (data instanceof ArrayBuffer) resolve([...new Float32Array(data, 8)])
        })
      }),
  )
  expect(Math.max(...levels)).toBeGreaterThan(-60)

  // An Android tablet's back key.
  await tablet.getByRole('button', { name: /^ANNA · / }).tap()
  const dialog = tablet.getByRole('dialog')
  await dialog.waitFor()
  await tablet.goBack()
  await dialog.waitFor({ state: 'detached' })

  // Standing upright on a stand: sends on fader must not push the faders away from the hand.
  await tablet.setViewportSize({ width: 768, height: 1024 })
  await tablet.getByRole('link', { name: 'Mixer' }).tap()
  const top = async (name: string) => (await tablet.getByRole('slider', { name, exact: true }).boundingBox())?.y
  const before = await top('CH 1 fader')
  await tap(tablet, 'Sends on Fader')
  await tablet.getByRole('menuitem', { name: /^BUS 1/ }).tap()
  // The slider has another name in this mode but must stand at the same height to the pixel.
  expect(await top('CH 1 send level')).toBe(before)
  await tablet.setViewportSize({ width: 1024, height: 768 })

  // Only the computer saves layouts: nobody should find that out after building one.
  await tablet.evaluate(() => location.assign('#/designer'))
  await tablet.getByRole('heading', { name: `Layouts are designed on the ${COMPUTER}` }).waitFor()

  await venue.app.quit()
  const lost = tablet.getByRole('alert')
  await lost.getByText(`Corvane on the ${COMPUTER} has quit`).waitFor()
  const { app, page } = await venue.startComputer()
  // No pairing this time: the restarted computer still knows the tablet and asks just for the
  // user.
  await tablet.getByText('Sign in to use').waitFor()
  // The reason for the break stays readable beside the sign-in, until somebody has signed in.
  expect(await lost.innerText()).toBe(`Corvane on the ${COMPUTER} has quit`)
  await signIn(tablet, 'ANNA')

  await page.evaluate(async () => {
    const status = await corvane.remote.get()
    if (status.ok) for (const { id } of status.value.devices) await corvane.remote.revoke(id)
  })
  await tablet.getByRole('button', { name: `Pair with the ${COMPUTER}` }).waitFor()
  expect(await lost.innerText()).toBe(`This tablet was removed on the ${COMPUTER}.`)
  // The application in the venue has quit, so the question about pairing must be answered in the
  // new one.
  await pair(tablet, { ...venue, app })
  await tablet.getByLabel('PIN for ANNA').waitFor()
  expect(await lost.count()).toBe(0)
  expect(venue.network.hungUp).toEqual([])
})

test('a musician limited to one mix changes the sends to that mix and nothing else', async () => {
  const venue = await openVenue(
    userWith('max', {
      role: 'musician',
      deny: ['mix.solo', 'metering.view'],
      scope: { strips: [], sendTargets: ['bus.1'], visibleKinds: 'all' },
    }),
  )
  const tablet = await openTablet(venue.address)
  await pair(tablet, venue)
  await signIn(tablet, 'MAX')

  // But for its clock, which goes on.
  const addresses = buildWingBindings(SMALL_CONSOLE).flatMap(({ address }) =>
    address.startsWith('/$stat/') ? [] : address,
  )
  // Read in the order of the addresses, so that the lists from before and after can be compared by
  // position.
  const everything = () => addresses.map((address) => venue.desk.getValue(address))
  const before = everything()
  const descriptors = await ask<ParamDescriptor[]>(tablet, IPC_CHANNELS.getDescriptors)
  const snapshot = await ask<ConsoleSnapshot>(tablet, IPC_CHANNELS.getSnapshot)
  if (!descriptors.ok || !snapshot.ok) throw new Error('The console could not be read')
  // A different value for each parameter the console has, so that whatever gets through must show
  // up as a change at the desk.
  const changes = descriptors.value.map((each) => ({
    key: each.key,
    value: anotherValue(each, snapshot.value.values[each.key]),
  }))
  // With an empty or tiny list the test would pass without having tried anything.
  expect(changes.length).toBeGreaterThan(1000)
  // Sent once without an answer and once as a call, since both ways have to be guarded.
  await say(tablet, { t: 'send', ch: IPC_CHANNELS.setParams, args: [changes] })
  expect(await ask(tablet, IPC_CHANNELS.setParams, changes)).toMatchObject({ error: { code: 'PERMISSION_DENIED' } })
  for (const [ch, ...args] of [
    [IPC_CHANNELS.disconnect],
    [IPC_CHANNELS.blankConsole, { keepRouting: false, confirmed: true }],
    [IPC_CHANNELS.stepLibrary, 'next', true],
    [IPC_CHANNELS.switchUser, 'admin', '0000'],
  ] as const) {
    // The channel is compared along with the answer, so that a failure tells which call got
    // through.
    expect([ch, await ask(tablet, ch, ...args)]).toMatchObject([ch, { error: { code: 'PERMISSION_DENIED' } }])
  }

  // Once this one has arrived, so has all that went before it.
  await ask(tablet, IPC_CHANNELS.setParams, [{ key: 'ch.1/send.bus.1.level', value: -33 }])
  await expect.poll(() => venue.desk.getValue('/ch/1/send/1/lvl')).toBe(-33)
  const after = everything()
  const changed = addresses.filter((_, at) => after[at] !== before[at])
  // The closing slash matters: "/send/1/" doesn't match a send to mix 11.
  expect(changed.filter((address) => !address.includes('/send/1/'))).toEqual([])
  // A batch with forbidden changes in it is not lost as a whole: the permitted sends have arrived.
  expect(changed).toContain('/aux/1/send/1/lvl')
})

test('an administrator adds a musician with one mix, who sets its sends on a tablet and moves no fader', async () => {
  const venue = await openVenue()
  const { desk, page } = venue
  const openSettings = (tab: string) =>
    page.evaluate((hash) => {
      location.hash = hash
    }, `#/settings?tab=${tab}`)
  // A dialog's button can bear the same name as the one that opened it. The dialog comes later in
  // the document, so the last match is the one meant.
  const click = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await openSettings('users')
  await click('Add user')
  const editor = page.getByRole('dialog')
  await editor.getByRole('textbox', { name: 'Name' }).fill('Max')
  await editor.getByLabel('PIN (optional)').fill('1234')
  for (const [field, option] of [
    ['Role', 'Musician'],
    ['Send targets — selection', /^BUS 2/],
  ] as const) {
    await editor.getByRole('combobox', { name: field }).click()
    await page.getByRole('option', { name: option }).click()
  }
  // The list of send targets stays open for further choices and has to be closed before the
  // dialog's button can be reached.
  await page.keyboard.press('Escape')
  await click('Add user')
  await page.getByRole('button', { name: 'Remove PIN for Max' }).waitFor()

  const tablet = await openTablet(venue.address)
  await pair(tablet, venue)
  await signIn(tablet, 'Max')
  // He finds his own mix, under his name, and a way back to it from the faders of others.
  await tablet.getByText(/^Max .*Faders → BUS 2/).tap()
  const [mix, exit, ...others] = await tablet.getByRole('menuitem').allInnerTexts()
  // The menu offers one mix and the way out; a third entry would be a mix that isn't his.
  expect([mix, exit, others]).toEqual([expect.stringMatching(/^BUS 2/), 'Exit Sends on Fader', []])
  await tablet.getByRole('menuitem').last().tap()
  const fader = tablet.getByRole('slider', { name: / fader$/ }).first()
  // Out of his mix he sees the faders of the main mix, but none that he may move.
  expect(await fader.getAttribute('aria-disabled')).toBe('true')
  await tap(tablet, `My mix: ${mix}`)
  const before = [desk.getValue('/ch/1/fdr'), Number(desk.getValue('/ch/1/send/2/lvl'))] as const
  await tablet
    .getByRole('slider', { name: / send level$/ })
    .first()
    .press('ArrowUp')
  // The send to his mix rises while the channel's own fader stays, which shows that the key press
  // went to the mix.
  await expect.poll(() => Number(desk.getValue('/ch/1/send/2/lvl'))).toBeGreaterThan(before[1])
  expect(desk.getValue('/ch/1/fdr')).toBe(before[0])

  await openSettings('tablets')
  const row = (name: string) => page.getByRole('listitem', { name: `Tablet ${name}`, exact: true })
  await row('iPad').getByText('Connected as Max · 127.0.0.1').waitFor()
  await row('iPad').getByRole('button', { name: 'Rename' }).click()
  await page.getByRole('textbox', { name: 'Name' }).fill('Drums')
  await click('Rename')

  // Opened again from the home screen, which knows no page.
  await tablet.getByRole('link', { name: 'Meters' }).tap()
  // The bare address carries no hash, so the page with the meters can only come from what the
  // tablet has remembered.
  await tablet.goto(venue.address)
  await signIn(tablet, 'Max')
  expect(await tablet.getByRole('link', { name: 'Meters' }).getAttribute('aria-current')).toBe('page')

  // As in the Android companion.
  await tablet.evaluate(() => {
    const chooseMac = () => {
      // The title serves as a trace that the page has called the function, as there is no
      // companion here to react.
      document.title = 'All computers'
    }
    Object.assign(globalThis, { CorvaneAndroid: { chooseMac } })
  })
  await tablet.getByRole('link', { name: 'Settings' }).tap()
  await tablet.getByRole('tab', { name: 'This tablet' }).tap()
  await tap(tablet, 'Choose another computer')
  expect(await tablet.title()).toBe('All computers')
  await tap(tablet, 'Forget this tablet')
  await tap(tablet, 'Forget')
  await page.getByText('None yet.').waitFor()
  // Without a PIN for the administrator, whoever holds the paired tablet could sign in as one; the
  // question on pairing has to say so.
  await page.evaluate(() => corvane.profiles.setUserPin('admin', null))
  await pair(tablet, venue)
  await row('iPad').getByText('Connected, nobody signed in yet · 127.0.0.1').waitFor()
  const openTo = 'Whoever has it can work as “Administrator” without a PIN.'
  expect((await venue.app.boxes()).at(-1)?.options.detail).toContain(openTo)
  // No musician takes the administrator's faders for his own mix.
  await tablet.getByLabel('PIN for Max').waitFor()
  await row('iPad').getByRole('button', { name: 'Remove' }).click()
  await click('Remove')
  await page.getByText('None yet.').waitFor()
  await tablet.getByText(`This tablet was removed on the ${COMPUTER}.`).first().waitFor()
})

test('a tablet that loses the network leaves no talkback open, and its old pulls arrive nowhere', async () => {
  const venue = await openVenue(userWith('anna', { role: 'engineer' }))
  const isOpen = () => venue.desk.getValue('/cfg/talk/A/$on')
  const talk = ['sys/talk.A.on', true, false] as const
  await venue.page.evaluate((press) => corvane.params.press(...press), talk)
  await expect.poll(isOpen).toBe(1)
  // Reloading drops the page that holds the button without ever releasing it, and the talkback has
  // to close all the same.
  await venue.page.evaluate(() => location.reload())
  await expect.poll(isOpen).toBe(0)

  const tablet = await openTablet(venue.address)
  await pair(tablet, venue)
  await signIn(tablet, 'ANNA')

  // What a hand did while the network was away must not arrive over what has been set since.
  const pull = (level: number) =>
    say(tablet, { t: 'send', ch: IPC_CHANNELS.setParams, args: [[{ key: 'ch.1/fader', value: level }]] })
  const level = () => venue.desk.getValue('/ch/1/fdr')
  await say(tablet, { t: 'send', ch: IPC_CHANNELS.beginTouch, args: [['ch.1/fader']] })
  await pull(-10)
  await expect.poll(level).toBe(-10)
  venue.network.goAway()
  // This pull stays under way while the network is gone. The computer sets -21 meanwhile, and a
  // late 7 must not replace it.
  await pull(7)
  await sleep(2500)
  await venue.page.evaluate(() => corvane.params.set([{ key: 'ch.1/fader', value: -21 }]))
  venue.network.comeBack()
  // Refused until it is sure that the press isn't as old as the pull.
  await expect.poll(() => ask(tablet, IPC_CHANNELS.pressButton, ...talk)).toMatchObject({ ok: true })
  expect(level()).toBe(-21)
  await expect.poll(isOpen).toBe(1)
  // The scene is saved with the fader at -21, which later tells a late recall from none.
  await venue.page.evaluate(() => corvane.scenes.save({ name: 'Sunday', scope: { sections: ['mix'], strips: 'all' } }))
  await tablet.getByRole('link', { name: 'Scenes' }).tap()
  await tap(tablet, 'Recall Sunday')
  await tablet.getByRole('dialog', { name: 'Recall scene' }).waitFor()
  venue.network.goAway()
  await tap(tablet, 'Recall')
  venue.desk.surfaceSet('/ch/1/fdr', -12)
  // Not awaited here, as no answer can come before the network is back; the promise is looked at
  // after that.
  const muted = ask(tablet, IPC_CHANNELS.setParams, [{ key: 'ch.1/mute', value: true }])
  // The talkback was opened from the tablet, so the computer has to close it by itself once the
  // tablet is no longer heard.
  await expect.poll(isOpen, { timeout: 15_000 }).toBe(0)
  const quiet = tablet.getByText(`The ${COMPUTER} doesn’t hear you just now.`)
  await quiet.waitFor()
  // Nobody looks at the line at the top while a button is red.
  await tablet.getByRole('link', { name: 'Mixer' }).tap()
  await tap(tablet, 'CH 2 mute')
  // A mute that the computer hasn't heard must not look as if it were on.
  expect(await tablet.getByRole('button', { name: 'CH 2 mute', pressed: true }).count()).toBe(0)
  const tablets = () => venue.page.evaluate(() => corvane.remote.get())
  await expect.poll(tablets).toMatchObject({ value: { devices: [{ connected: false }] } })
  venue.network.comeBack()
  await expect.poll(tablets).toMatchObject({ value: { devices: [{ connected: true, userName: 'ANNA' }] } })
  expect(await muted).toMatchObject({ ok: false })
  expect(venue.desk.getValue('/ch/1/mute')).toBe(0)
  await tablet.getByText(`The ${COMPUTER} heard this too late. Nothing was changed.`, { exact: true }).waitFor()
  // The desk moved the fader to -12 after the recall was tapped. A recall carried out late would
  // have put it back to -21.
  expect(level()).toBe(-12)
  await quiet.waitFor({ state: 'detached' })
})

/**
 * Finds a value that differs from the present one and fits the parameter's type. A snapshot
 * without the key gives undefined, which a switch turns into true.
 */
function anotherValue({ type, range, enumValues }: ParamDescriptor, now: ParamValue | undefined): ParamValue {
  if (type === 'bool') return !now
  if (type === 'string') return `${now}x`
  // The first choice that isn't the present one, or an empty string if there is no other.
  if (type === 'enum') return enumValues?.find((choice) => choice !== now) ?? ''
  // With a range of 0 to 100, a present 40 becomes 0 and a present 0 becomes 100. A number without
  // a range gets 0.
  return (range?.min === now ? range?.max : range?.min) ?? 0
}
