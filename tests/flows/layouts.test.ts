import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ParamValue, ParamValues } from '../../src/shared/domain/params'
import type { LayoutDocument, Widget, WidgetAction } from '../../src/shared/schemas/layout'
import { button, middleOf } from '../hands'
import { windows } from '../window/windows'

/**
 * Shared by all tests here and never set back, so ids and z stay unique from one test to the next.
 */
let placed = 0
/** Each in a place of its own on the page. */
function widget(own: { type: Widget['type'] } & Record<string, unknown>): Widget {
  const at = placed++
  // Eight to a row, six columns apart, which fills the 48 columns of a page. The tenth widget has
  // at = 9 and stands at x 6, y 3. From 72 widgets on they would fall below the 27 rows.
  const rect = { x: (at % 8) * 6, y: Math.floor(at / 8) * 3, w: 5, h: 2 }
  // own comes last and wins over the defaults, which is how a test sets its own style. The cast is
  // needed because own is not checked against its type of widget.
  return { id: `w-${at}`, rect, z: at, locked: false, hidden: false, style: {}, ...own } as Widget
}
const doing = (label: string, action: WidgetAction) => widget({ type: 'button', label, action })

/**
 * Names serve as ids, so tests can write them straight into addresses. The pages keep the order in
 * which they are written, as long as no name is a whole number: such keys come first in an object.
 */
const layout = (id: string, pages: Record<string, Widget[]>): LayoutDocument => ({
  schemaVersion: 1,
  id,
  name: id,
  createdAt: 0,
  updatedAt: 0,
  pages: Object.entries(pages).map(([name, widgets]) => ({ id: name, name, columns: 48, rows: 27, widgets })),
})

async function play(address: string, ...layouts: LayoutDocument[]) {
  // Opened elsewhere first, so that the layouts are in the profile before the address asks for
  // one. It also leaves an entry in the history to go back to.
  const page = await windows.open('/connect')
  await save(page, ...layouts)
  await page.evaluate((hash) => {
    location.hash = hash
  }, address)
  return page
}

/** As another window does. */
const save = (page: Page, ...layouts: LayoutDocument[]) =>
  page.evaluate(async (all) => {
    // The list is replaced as a whole: a layout or page that isn't passed again counts as deleted.
    // Without an active profile nothing is sent.
    const active = await computer.api.profiles.getActive()
    if (active.ok) computer.emit('profiles.onChanged', { ...active.value, layouts: all })
  }, layouts)

const report = (page: Page, values: ParamValues) =>
  page.evaluate((all) => {
    // All values go out in one event, as one change of the console.
    const changes = Object.entries(all).map(([key, value]) => ({ key: key as keyof ParamValues, value }))
    computer.emit('params.onChanges', { origin: 'user', at: 0, changes })
  }, values)

/**
 * Every change set since the page opened, in order and flattened over the calls. Presses and
 * releases of held buttons are other calls and don't appear here.
 */
const written = (page: Page): Promise<[string, ParamValue][]> =>
  page.evaluate(() =>
    computer
      .calls('params.set')
      .flatMap(([changes]) => changes.map(({ key, value }) => [key, value] as [string, ParamValue])),
  )

test('a layout opens on its first page, and its pages are reached by tabs, buttons and Back', async () => {
  const goOn = widget({ type: 'navButton', label: 'Next', target: { kind: 'page', pageId: 'Choir' } })
  const page = await play(
    '/layouts/gone',
    layout('Main stage', { Band: [goOn], Choir: [] }),
    layout('Tent', { One: [] }),
  )
  const tab = (name: string) => page.getByRole('tab', { name, selected: true })
  // There is no layout called gone, so the first one opens, and its name stands encoded in the
  // address.
  await page.waitForURL('**/#/layouts/Main%20stage')
  await tab('Band').waitFor()

  await button(page, 'Next').click()
  await tab('Choir').waitFor()
  await page.getByText('This page is empty.').waitFor()
  await page.goBack()
  await tab('Band').waitFor()
  await page.getByRole('combobox', { name: 'Layout' }).click()
  await page.getByRole('option', { name: 'Tent' }).click()
  await tab('One').waitFor()
  // Once back from Tent to the first layout, and once more to where play began. The address with
  // gone must have been replaced in the history, or Back would be caught there.
  await page.goBack()
  await page.goBack()
  await page.waitForURL('**/#/connect')
})

test('buttons show what the console holds, and do what they were given to do', async () => {
  const page = await play(
    '/layouts',
    layout('Show', {
      Band: [
        doing('Mute', { kind: 'toggleParam', key: 'ch.1/mute' }),
        doing('Quiet', { kind: 'setParam', key: 'ch.1/fader', value: -6.1 }),
        doing('Encore', { kind: 'recallScene', sceneId: 's1', confirm: true }),
        doing('No scene', { kind: 'recallScene', sceneId: '', confirm: true }),
        doing('Away', { kind: 'navigateRoute', route: '//elsewhere.example' }),
        doing('Mixer', { kind: 'navigateRoute', route: '/mixer' }),
      ],
    }),
  )
  await page.evaluate(() => {
    const scope = { sections: [], strips: 'all' as const }
    const value = [{ id: 's1', name: 'Encore', source: 'local' as const, createdAt: 0, updatedAt: 0, scope }]
    // The answer has to be in place before the events, which make the page ask for the scenes.
    computer.answer({ scenes: { list: async () => ({ ok: true, value }) } })
    computer.emit('connection.onState', { status: 'connected' })
    computer.emit('scenes.onChanged', undefined)
  })
  const lit = (name: string) => button(page, name).getAttribute('aria-pressed')
  // -6.1 comes back from the console as a 32-bit float, and the button must still count it as its
  // own value. The mute comes as 1 instead of true.
  await report(page, { 'ch.1/mute': 1, 'ch.1/fader': -6.099999904632568 })
  await expect.poll(() => lit('Mute')).toBe('true')
  expect(await lit('Quiet')).toBe('true')
  await button(page, 'Mute').click()
  await report(page, { 'ch.1/fader': 0 })
  await expect.poll(() => lit('Quiet')).toBe('false')
  await button(page, 'Quiet').click()
  // The mute was on, so its toggle writes false. Quiet writes the exact number it was given, not
  // the float.
  expect(await written(page)).toEqual([
    ['ch.1/mute', false],
    ['ch.1/fader', -6.1],
  ])

  expect(await button(page, 'No scene').isDisabled()).toBe(true)
  // Cancelled the first time, so that only the second try may show up among the recalls.
  await button(page, 'Encore').click()
  await button(page, 'Cancel').click()
  await button(page, 'Encore').click()
  await button(page, 'Recall').click()
  await expect
    .poll(() => page.evaluate(() => computer.calls('scenes.recall')))
    .toEqual([[{ id: 's1', confirmed: true }]])

  await button(page, 'Away').click()
  // Can only be pressed if Away has not taken the page to another site.
  await button(page, 'Mixer').click()
  await page.waitForURL('**/#/mixer')
})

test('scene buttons follow what others save and delete while their page stands open', async () => {
  const action = { kind: 'recallScene', sceneId: 'new', confirm: true } as const
  const buttons = [widget({ type: 'sceneButton', sceneId: 'new' }), doing('As it was', action)]
  const page = await play('/layouts', layout('Show', { Band: buttons }))
  // Each call puts a new list in place of the old one, then tells the page that something has
  // changed.
  const leave = (...names: string[]) =>
    page.evaluate((all) => {
      const scope = { sections: [], strips: 'all' as const }
      const value = all.map((id) => ({ id, name: id, source: 'local' as const, createdAt: 0, updatedAt: 0, scope }))
      computer.answer({ scenes: { list: async () => ({ ok: true, value }) } })
      computer.emit('scenes.onChanged', undefined)
    }, names)
  const dead = () =>
    Promise.all([/^Recall scene/, 'As it was'].map((name) => page.getByRole('button', { name }).isDisabled()))
  // There, deleted, back again, and then no scenes at all: both kinds of button have to follow in
  // either direction.
  for (const left of [['old', 'new'], ['old'], ['new'], []]) {
    await leave(...left)
    await expect.poll(dead).toEqual(Array(2).fill(!left.includes('new')))
  }
  // Without force the click would wait for the button to become enabled, which it doesn't while
  // its scene is missing.
  await button(page, 'As it was').click({ force: true })
  await page.getByText('The scene of this button has been deleted').waitFor()
})

test('a held button is let go once, by the hand that pressed it or when it goes', async () => {
  const talk = doing('Talk', { kind: 'momentaryParam', key: 'sys/talk.A.on', down: true, up: false })
  const page = await play('/layouts', layout('Show', { Band: [talk], Choir: [] }))
  const box = await button(page, 'Talk').boundingBox()
  if (!box) throw new Error('no button')
  // The log holds the names of calls in order. Each press becomes true and each release false, so
  // a release too many or in the wrong place is seen.
  const presses = () =>
    page.evaluate(() =>
      computer.log.flatMap((name) =>
        name === 'params.press' || name === 'params.release' ? [name === 'params.press'] : [],
      ),
    )
  const press = async () => {
    await page.mouse.move(box.x + 9, box.y + 9)
    await page.mouse.down()
  }

  await press()
  // Leaving the key with the mouse down must not let it go.
  await page.mouse.move(5, 5)
  expect(await presses()).toEqual([true])
  // A pointer that never pressed the key comes up over it, and the key stays held.
  await button(page, 'Talk').dispatchEvent('pointerup', { pointerId: 99 })
  expect(await presses()).toEqual([true])
  await page.mouse.up()
  expect(await presses()).toEqual([true, false])

  await button(page, 'Talk').focus()
  // Down again without an up is what a keyboard does when a key repeats. Three of them are still
  // one press.
  for (let repeat = 0; repeat < 3; repeat++) await page.keyboard.down('Space')
  expect(await presses()).toEqual([true, false, true])
  // The focus leaves while the bar is down, and the bar comes up elsewhere. Together they may make
  // only one release.
  await page.keyboard.press('Tab')
  await page.keyboard.up('Space')
  expect(await presses()).toEqual([true, false, true, false])

  await press()
  // The held button disappears with its page and has to let go, as no pointerup will reach it any
  // more.
  await page.evaluate(() => {
    location.hash = '/layouts/Show/Choir'
  })
  await page.getByText('This page is empty.').waitFor()
  await page.mouse.up()
  expect(await presses()).toEqual([true, false, true, false, true, false])

  await page.goBack()
  await press()
  // Same id and same place, but another action, and that while the button is held. The release
  // belongs to the action that was pressed, not to the new one.
  const latching = { ...talk, label: 'Latch', action: { kind: 'toggleParam', key: 'sys/talk.A.on' } } as Widget
  await save(page, layout('Show', { Band: [latching], Choir: [] }))
  await button(page, 'Latch').waitFor()
  await page.mouse.up()
  // The first six entries are the three presses from before.
  expect((await presses()).slice(6)).toEqual([true, false])
  // The mouse came up over Latch, and a toggle would have shown here.
  expect(await written(page)).toEqual([])
})

test('a finger that is down while two keys change places, or comes down just after, presses neither', async () => {
  const mute = widget({ type: 'muteButton', strip: 'ch.1' })
  const other = widget({ type: 'muteButton', strip: 'ch.2' })
  const third = widget({ type: 'muteButton', strip: 'ch.3' })
  const page = await play('/layouts', layout('Show', { Band: [mute, other, third] }))
  const screen = await page.context().newCDPSession(page)
  const finger = await middleOf(button(page, 'CH 1 mute'))
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [finger] })
  // However slow the machine is, the next presses come just after.
  await page.evaluate(() => {
    // The clock of the page stands still from here on, so no time passes between the change and
    // the presses that follow.
    const savedAt = performance.now()
    performance.now = () => savedAt
  })
  await save(
    page,
    layout('Show', {
      Band: [
        { ...mute, rect: other.rect },
        { ...other, rect: mute.rect },
        // Where it is, it gets another strip.
        { ...third, strip: 'ch.4' } as Widget,
      ],
    }),
  )
  // The finger may only be lifted once the other key lies under it, or the lift would still meet
  // the old page.
  await expect.poll(() => middleOf(button(page, 'CH 2 mute'))).toEqual(finger)
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await button(page, 'CH 2 mute').click()
  // This key didn't move, but it now belongs to another strip, so it is held back just the same.
  await button(page, 'CH 4 mute').click()
  await page.getByText('This page has just been changed').waitFor()
  expect(await written(page)).toEqual([])
  await page.evaluate(() => {
    // Two seconds on, the change is no longer recent, and the same key works again.
    const later = performance.now() + 2000
    performance.now = () => later
  })
  await button(page, 'CH 2 mute').click()
  expect(await written(page)).toEqual([['ch.2/mute', true]])
})

test('nothing takes the place of what is deleted while it is shown, and a button that leads there says so', async () => {
  const goOn = widget({ type: 'navButton', label: 'Next', target: { kind: 'page', pageId: 'Choir' } })
  const tent = layout('Tent', { One: [] })
  const page = await play('/layouts/Show/Choir', tent, layout('Show', { Band: [goOn], Choir: [] }))
  await page.getByText('This page is empty.').waitFor()
  // Choir is left out while it is being shown. The page must say so and not turn to Band by
  // itself.
  await save(page, tent, layout('Show', { Band: [goOn] }))
  const isGone = page.getByText('The page “Choir” is no longer there.')
  await isGone.waitFor()
  await page.evaluate(() => {
    location.hash = '/connect'
  })
  await isGone.waitFor({ state: 'detached' })
  // Coming back by the history gives the same message, so it doesn't depend on having seen the
  // page go.
  await page.goBack()
  await isGone.waitFor()
  await page.getByRole('tab', { name: 'Band' }).click()
  await button(page, 'Next').click()
  await page.getByText('The page of this button isn’t in this layout any more.').waitFor()
  await save(page, tent)
  await page.getByText('The layout “Show” is no longer there.').waitFor()
})

test('a fader that is bound to no level or to nothing is out of reach, and no colour of an imported layout reaches the page', async () => {
  const fader = (binding: string, style = {}) => widget({ type: 'fader', binding, orientation: 'vertical', style })
  // Put into a style sheet as it is, this would close its own rule and open one that hides the
  // body.
  const evil = 'red; } body { display: none } x {'
  const page = await play(
    '/layouts',
    layout('Show', {
      Band: [
        fader('ch.1/fader', { background: evil, accent: evil, borderColor: evil, borderWidth: 2, fontFamily: evil }),
        fader('ch.1/input.trim'),
        fader('ch.1/fdr'),
        widget({ type: 'muteButton', strip: 'ch.1', style: { background: evil, accent: evil } }),
      ],
    }),
  )
  await page.evaluate(() => {
    // The trim has a range, but a linear one from -18 to 18, so it is no level. ch.1/fdr isn't
    // listed at all.
    const range = { min: -18, max: 18, step: 0.5, scale: 'linear' } as const
    computer.answer({
      params: {
        getDescriptors: async () => ({
          ok: true,
          value: [
            { key: 'ch.1/input.trim', type: 'float', range, syncPriority: 0, snapshot: true },
            { key: 'ch.1/fader', type: 'float', syncPriority: 0, snapshot: true },
          ],
        }),
      },
    })
    computer.emit('params.onDescriptorsChanged', undefined)
  })
  const isOff = (name: string) => page.getByRole('slider', { name }).getAttribute('aria-disabled')
  // Polled because the descriptors are asked for only after the event. Once this one is off, the
  // others are settled too and can be read directly.
  await expect.poll(() => isOff('CH 1 input.trim fader')).toBe('true')
  expect(await isOff('CH 1 fdr fader')).toBe('true')
  expect(await isOff('CH 1 fader')).toBe('false')
  await report(page, { 'ch.1/mute': true })
  // Would be none if the text in the styles had become a rule of its own.
  expect(await page.locator('body').evaluate((body) => getComputedStyle(body).display)).toBe('block')
})

test('a key under a picture or a group can be pressed, and says what else silences its strip, as a send does', async () => {
  // Covers the whole page of 48 by 27. Made after the keys, these also get a higher z, so they
  // would catch the presses if z alone decided.
  const over = (type: 'container' | 'image') => ({
    ...widget({ type, title: 'Band' }),
    rect: { x: 0, y: 0, w: 48, h: 27 },
  })
  const mute = widget({ type: 'muteButton', strip: 'ch.1' })
  const open = doing('Pastor on', { kind: 'setParam', key: 'ch.1/mute', value: false })
  const stream = widget({ type: 'fader', binding: 'ch.2/send.bus.1.level', orientation: 'vertical' })
  const page = await play(
    '/layouts',
    layout('Show', { Band: [mute, open, stream, over('container'), over('image') as Widget] }),
  )
  await report(page, { 'ch.2/send.bus.1.on': 0 })
  await page.getByText('SEND OFF').waitFor()
  // The send itself is on again, so what silences it now is the mute of its channel.
  await report(page, { 'ch.2/send.bus.1.on': 1, 'ch.2/mute': 1 })
  await page.getByText('CH MUTE').waitFor()
  // The tag puts the strip into mute group 1, and that group is muted, while the strip's own mute
  // is untouched.
  await report(page, { 'ch.1/tags': '#M1', 'mgrp.1/mute': true })
  for (const key of ['CH 1 mute', 'Pastor on']) await button(page, key).getByText('MUTE GROUP').waitFor()
  await button(page, 'CH 1 mute').click()
  // The key writes the strip's own mute. That was off, so it writes true although the group
  // already silences the strip.
  expect(await written(page)).toEqual([['ch.1/mute', true]])
})

test('a MUTE leaves it to the fader beside it to say what is heard, and says it where there is none', async () => {
  // A function, since each page needs a key with an id of its own.
  const mute = () => widget({ type: 'muteButton', strip: 'ch.1' })
  const fader = widget({ type: 'fader', binding: 'ch.1/fader', orientation: 'vertical' })
  const page = await play('/layouts', layout('Show', { Keys: [mute()], Both: [mute(), fader] }))
  await report(page, { 'ch.1/input.altSource.on': true })
  const onKey = button(page, 'CH 1 mute').getByText('ALT SOURCE')
  await onKey.waitFor()
  await page.getByRole('tab', { name: 'Both' }).click()
  await page.getByText('ALT SOURCE').waitFor()
  // The text was found once on this page, and not on the key, so it is the fader that shows it.
  expect(await onKey.count()).toBe(0)
})

test('the analyser is pointed once, as the page opens', async () => {
  // Begins on another page, so that the analyser's source can be set before the widget first
  // appears.
  const page = await play('/connect', layout('Show', { Band: [widget({ type: 'rta', source: 'ch.5' })] }))
  const topology = {
    strips: { ch: 40, aux: 8, bus: 16, main: 4, mtx: 8, dca: 16 },
    fxSlots: 16,
    muteGroups: 8,
    sourceGroups: {},
  }
  await page.evaluate((known) => {
    const snapshot = { values: {}, topology: known, fromCache: false }
    computer.answer({ params: { getSnapshot: async () => ({ ok: true, value: snapshot }) } })
    computer.emit('connection.onState', { status: 'connected', topology: known })
  }, topology)
  // 41 is the first strip after the 40 channels, AUX 1. The page therefore finds the analyser
  // pointed elsewhere and has something to change.
  await report(page, { 'sys/rta.source': 41 })
  await page.evaluate(() => {
    location.hash = '/layouts'
  })
  await page.getByText('RTA · CH 5').waitFor()
  // Somebody points it away again while the page is open. The widget shows the new source and
  // leaves it alone.
  await report(page, { 'sys/rta.source': 41 })
  await page.getByText('RTA · AUX 1').waitFor()
  // The single write is the one from the opening. A second 5 would mean that the page fights over
  // the analyser.
  expect(await written(page)).toEqual([['sys/rta.source', 5]])
})
