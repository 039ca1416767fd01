import { beforeEach, expect, test } from 'vitest'
import { installPhone } from '../channel/phone'
import { eventBus } from '../eventbus/event_bus'
import { SelectedVideoEvent } from '../eventbus/events'
import { MemoryPhone } from '../host/memory/memory_phone'
import { delivered } from '../testing/delivery'
import { AppNavigator } from './navigator'
import { page, PageState, state } from './page_state'
import { hearPick } from './picks'
import { routeKinds } from './route_kinds'

let log: string[]
let navigator: AppNavigator

class TestState extends PageState<{ title?: string } | undefined, number> {
  @state accessor count = 0
  staysOnBack = false
  get title() {
    return this.args?.title ?? '?'
  }
  override initState() {
    log.push(`${this.title} starts`)
  }
  override didPushNext() {
    log.push(`${this.title} covered`)
  }
  override didPopNext() {
    log.push(`${this.title} uncovered`)
  }
  override dispose() {
    log.push(`${this.title} ends`)
  }
  override onBack() {
    return !this.staysOnBack
  }
}
const TestPage = page(TestState, () => null)
const top = () => navigator.top!.state as TestState
const names = () => navigator.open.map(route => route.name)
const settled = () => new Promise(resolve => setTimeout(resolve))

beforeEach(async () => {
  log = []
  navigator = new AppNavigator()
  const entry = { kind: routeKinds.instant, load: async () => TestPage }
  navigator.install({ '/login': entry, '/home': entry, '/support': entry, '/about': entry }, '/login')
  void navigator.push('/home')
  await settled()
})

test('what somebody waits for is shown on the screen where it was asked for, until it ends', async () => {
  let refuse: (reason: Error) => void
  const work = navigator.showBusy(new Promise((_, reject) => (refuse = reject)))
  expect(navigator.isBusy).toBe(true)
  void navigator.push('/support')
  await settled()
  expect(navigator.isBusy).toBe(false)
  navigator.back()
  expect(navigator.isBusy).toBe(true)
  refuse!(new Error('refused'))
  await expect(work).rejects.toThrow('refused')
  expect(navigator.isBusy).toBe(false)
})

test('a screen is covered, gives its result once, and uncovers the one below', async () => {
  const result = navigator.push('/support')
  await settled()
  const support = top()
  support.pop(7)
  support.pop(8)
  expect(await result).toBe(7)
  expect(log).toEqual(['? starts', '? covered', '? starts', '? ends', '? uncovered'])
  expect(names()).toEqual(['/home'])
})

test('a dialog without a name tells nobody, and goes from wherever it lies', async () => {
  void navigator.show(TestPage, { title: 'dialog' })
  const dialog = navigator.top!
  void navigator.push('/support')
  await settled()
  navigator.remove(dialog)
  expect(names()).toEqual(['/home', '/support'])
  expect(log).toEqual(['? starts', 'dialog starts', '? covered', 'dialog covered', '? starts', 'dialog ends'])
})

test('a screen in the place of a dialog covers the page below, which is in front again after it', async () => {
  const home = top()
  void navigator.show(TestPage, { title: 'dialog' })
  expect(home.isInFront).toBe(false)
  log = []
  void navigator.pushReplacement(top(), '/support')
  await settled()
  expect(log).toEqual(['dialog ends', '? covered', '? starts'])
  navigator.pop()
  expect([log.at(-1), home.isInFront]).toEqual(['? uncovered', true])
})

test('a screen that has gone replaces nothing, also when it goes while the next is loaded', async () => {
  void navigator.push('/support')
  await settled()
  const support = top()
  void navigator.pushReplacement(support, '/about')
  support.pop()
  await settled()
  void navigator.pushReplacement(support, '/about')
  await settled()
  expect(names()).toEqual(['/home'])
})

test('a pick goes once to the screen that opened a picker last', async () => {
  const taken: string[] = []
  for (const title of ['below', 'above'])
    hearPick(new TestState().start({ title }), SelectedVideoEvent, ({ path }) =>
      taken.push(`${title} ${path}`),
    )
  eventBus.fire(new SelectedVideoEvent('one'))
  eventBus.fire(new SelectedVideoEvent('two'))
  await delivered()
  expect(taken).toEqual(['above one'])
})

test('a double tap opens one screen', async () => {
  void navigator.push('/support')
  void navigator.push('/support')
  await settled()
  expect(names()).toEqual(['/home', '/support'])
})

test.each<[string, () => void, string[]]>([
  ['waits', () => {}, ['/home', '/support', '/about', 'open']],
  ['opens another', () => void navigator.push('/login'), ['/home', '/support', '/login', 'called off']],
  ['opens a dialog', () => void navigator.show(TestPage, {}), ['/home', '/support', '', 'called off']],
  ['leaves', () => navigator.pop(), ['/home', 'called off']],
  ['presses back', () => navigator.back(), ['/home', '/support', 'called off']],
])('a screen whose code comes late opens if it was the last wish: the user %s', async (_, act, outcome) => {
  let finish = () => {}
  const load = () => new Promise<typeof TestPage>(resolve => (finish = () => resolve(TestPage)))
  const entry = { kind: routeKinds.instant, load: async () => TestPage }
  navigator.install({ '/login': entry, '/support': entry, '/about': { ...entry, load } }, '/login')
  void navigator.push('/support')
  await settled()
  const result = navigator.push('/about').then(() => 'called off')
  await settled()
  act()
  await settled()
  finish()
  await settled()
  const end = await Promise.race([result, settled().then(() => 'open')])
  expect([...names().map(name => name ?? ''), end]).toEqual(outcome)
})

test('a screen that is called off at once was never closed, and one whose work is done closes for it', async () => {
  const entry = { kind: routeKinds.instant, load: async () => TestPage }
  const load = () => new Promise<typeof TestPage>(() => {})
  navigator.install({ '/login': entry, '/support': entry, '/about': { ...entry, load } }, '/login')
  const closed = navigator.pushUntilClosed('/support')
  await settled()
  const support = top()
  const calledOff = navigator.pushUntilClosed('/about')
  navigator.back()
  expect(await calledOff).toBe(false)
  const done = navigator.leaveFor(support, '/about')
  expect(names()).toEqual(['/home', '/support'])
  navigator.back()
  await done
  expect([names(), await closed]).toEqual([['/home'], true])
})

test('screens are removed down to a kept one', async () => {
  for (const name of ['/support', '/about'] as const) {
    void navigator.push(name)
    await settled()
  }
  void navigator.pushAndRemoveUntil('/support', route => route.name === '/home')
  await settled()
  expect(names()).toEqual(['/home', '/support'])
  navigator.popUntil('/about')
  expect(names()).toEqual(['/home', '/support'])
  navigator.popUntil('/home')
  void navigator.pushAlone('/login')
  await settled()
  expect(names()).toEqual(['/login'])
})

test('a screen whose code comes after a sign-out opens neither above the sign-in page nor in its place', async () => {
  let finish = () => {}
  const load = () => new Promise<typeof TestPage>(resolve => (finish = () => resolve(TestPage)))
  const entry = { kind: routeKinds.instant, load: async () => TestPage }
  navigator.install({ '/home': entry, '/login': entry, '/about': { ...entry, load } }, '/login')
  const openings = [
    () => navigator.push('/about'),
    () => navigator.pushAndRemoveUntil('/about', route => route.name === '/home'),
  ]
  for (const open of openings) {
    void navigator.pushAlone('/home')
    await settled()
    void open()
    await settled()
    void navigator.pushAlone('/login')
    await settled()
    finish()
    await settled()
    expect(names()).toEqual(['/login'])
  }
})

test('back leaves one screen, unless it refuses or is the last', async () => {
  void navigator.push('/support')
  await settled()
  top().staysOnBack = true
  navigator.back()
  expect(names()).toEqual(['/home', '/support'])
  top().staysOnBack = false
  navigator.back()
  navigator.back()
  expect(names()).toEqual(['/home'])
})

test('a screen draws itself again when a field changes, until it has gone', () => {
  let drawings = 0
  const screen = new TestState().start(undefined)
  screen.drawWith(() => drawings++)
  screen.count++
  screen.end()
  screen.count++
  expect([drawings, screen.count]).toEqual([1, 2])
})

test('the only screen that there is to be opens when the connection returns, if it can’t be fetched before', async () => {
  const phone = new MemoryPhone()
  installPhone(phone)
  phone.isOnline = false
  const load = async () => {
    if (!phone.isOnline) throw new TypeError('Failed to fetch dynamically imported module')
    return TestPage
  }
  navigator.install({ '/login': { kind: routeKinds.instant, load } }, '/login')
  void navigator.pushAlone('/login')
  void navigator.pushAlone('/login')
  await settled()
  expect(names()).toEqual(['/home'])
  phone.setOnline(true)
  await settled()
  expect([names(), log.filter(line => line === '? starts')]).toEqual([['/login'], ['? starts', '? starts']])
})
