import { render } from 'preact'
import { expect, onTestFinished, test, vi } from 'vitest'
import { followBackButton } from '../../navigation/back_button'
import { AppNavigator } from '../../navigation/navigator'
import { NavigatorView } from './navigator_view'
import { page, PageState } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import '../styles.css'

class LongPageState extends PageState<void> {}
const LongPage = page(LongPageState, () => (
  <div style="height: 100%; overflow: auto">
    <div style="height: 5000px">long</div>
  </div>
))

test('covered screens keep their scroll position, and the back button leaves one screen at a time', async () => {
  document.body.innerHTML = '<div id="app"></div>'
  const navigator = new AppNavigator()
  const quick = { ...routeKinds.standard, forward: 20, reverse: 20 }
  const entry = { kind: quick, load: async () => LongPage }
  navigator.install({ '/home': entry, '/support': entry, '/about': entry }, '/home')
  const unfollow = followBackButton(navigator)
  render(<NavigatorView navigator={navigator} />, document.getElementById('app')!)
  const section = (name: string) => document.querySelector<HTMLElement>(`[data-route="${name}"]`)

  void navigator.push('/home')
  await expect.poll(() => section('/home')).toBeTruthy()
  section('/home')!.firstElementChild!.scrollTop = 1234
  void navigator.push('/support')
  await expect.poll(() => getComputedStyle(section('/home')!).visibility).toBe('hidden')
  expect([section('/home')!.inert, section('/support')!.inert]).toEqual([true, false])
  void navigator.push('/about')
  await expect.poll(() => section('/about')).toBeTruthy()

  history.back()
  await expect.poll(() => section('/about')).toBeNull()
  expect(navigator.open.map(route => route.name)).toEqual(['/home', '/support'])
  navigator.pop()
  await expect.poll(() => section('/support')).toBeNull()
  expect(getComputedStyle(section('/home')!).visibility).toBe('visible')
  expect(section('/home')!.firstElementChild!.scrollTop).toBeCloseTo(1234, 0)
  await expect.poll(() => history.state?.depth ?? 0).toBe(0)
  unfollow()
})

test('a covered screen can be measured while another slides in, and the app goes on being drawn', async () => {
  document.body.innerHTML = `
    <style>@keyframes fade { to { opacity: 0 } }</style>
    <div id="app"></div>`
  const app = document.getElementById('app')!
  const Lively = page(LongPageState, () => (
    <div>
      <i style="display: block; animation: fade 1s infinite">。</i>
      <p>text</p>
    </div>
  ))
  const navigator = new AppNavigator()
  const quick = { ...routeKinds.standard, forward: 20 }
  navigator.install(
    {
      '/home': { kind: quick, load: async () => Lively },
      '/support': { kind: quick, load: async () => LongPage },
    },
    '/home',
  )
  render(<NavigatorView navigator={navigator} />, app)
  const section = (name: string) => app.querySelector<HTMLElement>(`[data-route="${name}"]`)!
  void navigator.push('/home')
  await expect.poll(() => section('/home')).toBeTruthy()
  void navigator.push('/support')
  await expect.poll(() => getComputedStyle(section('/home')).visibility).toBe('hidden')

  const frames = async () => {
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
  }
  const covered = section('/home').querySelector('p')!
  for (let round = 0; round < 8; round++) {
    covered.style.color = round % 2 ? 'red' : 'blue'
    const sign = app.appendChild(document.createElement('p'))
    await frames()
    // The sign has a width only if the browser has styled it.
    expect(sign.offsetWidth).toBeGreaterThan(0)
    sign.remove()
    section('/support').animate([{ opacity: 0 }, {}], 20)
    covered.getBoundingClientRect()
    await frames()
  }
})

test('the back button calls off a screen that is still being fetched, also above the last one', async () => {
  document.body.innerHTML = '<div id="app"></div>'
  const navigator = new AppNavigator()
  let finish = () => {}
  const load = () => new Promise<typeof LongPage>(resolve => (finish = () => resolve(LongPage)))
  const entry = { kind: routeKinds.instant, load: async () => LongPage }
  navigator.install({ '/home': entry, '/about': { ...entry, load } }, '/home')
  onTestFinished(followBackButton(navigator))
  render(<NavigatorView navigator={navigator} />, document.getElementById('app')!)
  const sign = () => document.querySelector('[role=progressbar]')
  void navigator.push('/home')
  await expect.poll(() => navigator.open).toHaveLength(1)

  void navigator.push('/about')
  await expect.poll(() => sign() && getComputedStyle(sign()!).visibility).toBe('visible')
  // With no entry of ours, this would leave the app.
  expect(history.state.depth).toBe(1)
  history.back()
  await expect.poll(sign).toBeNull()
  finish()
  await new Promise(resolve => setTimeout(resolve))
  expect([navigator.open.length, history.state?.depth ?? 0]).toEqual([1, 0])
})

test('a tap that was meant for the screen before does nothing on the one that has opened or been uncovered', async () => {
  document.body.innerHTML = '<div id="app"></div>'
  const navigator = new AppNavigator()
  let taps = 0
  const Button = page(LongPageState, () => (
    <button style="position: absolute; inset: 0" onClick={() => taps++} />
  ))
  render(<NavigatorView navigator={navigator} />, document.getElementById('app')!)
  const { instant } = routeKinds
  const tap = (clientX = 100, timeStamp = performance.now()) => {
    const target = [...document.querySelectorAll('section:not([inert]) button')].at(-1)!
    for (const type of ['pointerdown', 'click']) {
      const event = new PointerEvent(type, { bubbles: true, detail: 1, clientX, clientY: 100 })
      target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: timeStamp }))
    }
    return taps
  }
  const shown = (count: number) => expect.poll(() => document.querySelectorAll('section').length).toBe(count)
  void navigator.show(Button, undefined, instant)
  await shown(1)
  expect([tap(), tap()]).toEqual([1, 2])
  void navigator.show(Button, undefined, instant)
  await shown(2)
  expect([tap(), tap(200), tap(200)]).toEqual([2, 3, 4])
  navigator.pop()
  await shown(1)
  expect([tap(200), tap()]).toEqual([4, 5])
  // Whoever taps slowly means what he sees.
  void navigator.show(Button, undefined, instant)
  await expect.poll(() => tap()).toBe(6)
  // Unless the page was too busy to show it.
  const before = performance.now()
  navigator.pop()
  await shown(1)
  expect([tap(300, before), tap(300)]).toEqual([6, 7])
})

test('a barrier closes its dialog only for a touch that began on it', async () => {
  document.body.innerHTML = '<div id="app"></div>'
  const navigator = new AppNavigator()
  render(<NavigatorView navigator={navigator} />, document.getElementById('app')!)
  void navigator.show(LongPage, undefined, routeKinds.instant)
  void navigator.show(LongPage, undefined, routeKinds.instantDialog)
  await expect.poll(() => document.querySelectorAll('section').length).toBe(2)
  const barrier = document.querySelectorAll('section')[1]!
  barrier.click()
  expect(navigator.open).toHaveLength(2)
  barrier.dispatchEvent(new PointerEvent('pointerdown'))
  barrier.click()
  expect(navigator.open).toHaveLength(1)
})

test('a barrier fades in over the whole screen while its sheet is still on its way up', () => {
  document.body.innerHTML = '<div id="app"></div>'
  const navigator = new AppNavigator()
  void navigator.show(LongPage, undefined, routeKinds.albumSheet)
  render(<NavigatorView navigator={navigator} />, document.getElementById('app')!)
  for (const animation of document.getAnimations()) {
    animation.pause()
    animation.currentTime = routeKinds.albumSheet.forward / 2
  }
  const sheet = document.querySelector('section')!
  const barrier = sheet.previousElementSibling!
  expect(sheet.getBoundingClientRect().top).toBeGreaterThan(0)
  expect(barrier.getBoundingClientRect().top).toBe(0)
  expect(getComputedStyle(barrier)).toMatchObject({ opacity: '0.5', backgroundColor: 'rgba(0, 0, 0, 0.25)' })
})

test('a screen is not drawn for what opens and closes above it, until it is on top again', async () => {
  document.body.innerHTML = '<div id="app"></div>'
  const navigator = new AppNavigator()
  let name = '张三'
  const Named = page(LongPageState, () => <h1>{name}</h1>)
  const shown = () => [document.querySelector('h1')!.textContent, document.querySelectorAll('section').length]
  void navigator.show(Named, undefined, routeKinds.instant)
  void navigator.show(LongPage, undefined, routeKinds.instant)
  render(<NavigatorView navigator={navigator} />, document.getElementById('app')!)
  name = '老张'
  void navigator.show(LongPage, undefined, routeKinds.instant)
  await expect.poll(shown).toEqual(['张三', 3])
  navigator.pop()
  await expect.poll(shown).toEqual(['张三', 2])
  navigator.pop()
  await expect.poll(shown).toEqual(['老张', 1])
})

test('the finger whose holding opened a menu chooses nothing in it when it lifts', () => {
  document.body.innerHTML = '<div id="app"></div>'
  const navigator = new AppNavigator()
  const Menu = page(LongPageState, ({ state }) => <button onClick={() => state.pop()} />)
  void navigator.show(Menu, undefined, routeKinds.instantOverlay)
  render(<NavigatorView navigator={navigator} />, document.getElementById('app')!)
  const touch = (type: string) =>
    document.querySelector('button')!.dispatchEvent(new PointerEvent(type, { bubbles: true, detail: 1 }))
  touch('click')
  expect(navigator.open).toHaveLength(1)
  touch('pointerdown')
  touch('click')
  expect(navigator.open).toHaveLength(0)
})

test('a screen that closes while a finger drags it leaves the one below in its place', async () => {
  document.body.innerHTML = '<div id="app"></div>'
  const navigator = new AppNavigator()
  void navigator.show(LongPage, undefined, routeKinds.instant)
  render(<NavigatorView navigator={navigator} />, document.getElementById('app')!)
  void navigator.show(LongPage, undefined, { ...routeKinds.standard, forward: 1 })
  const [below, screen] = await vi.waitUntil(() => {
    const sections = document.querySelectorAll('section')
    return sections[0]?.dataset.hidden === 'true' && sections
  })
  const finger = (type: string, clientX: number) => {
    const point = new Touch({ identifier: 1, target: screen!, clientX, clientY: 300 })
    const touches = type === 'touchend' ? [] : [point]
    screen!.dispatchEvent(new TouchEvent(type, { touches, changedTouches: [point], cancelable: true }))
  }
  finger('touchstart', 5)
  finger('touchmove', 100)
  expect(below!.style.transform).toMatch('translateX')
  navigator.pop()
  await expect.poll(() => screen!.dataset.leaving).toBe('popped')
  finger('touchmove', 150)
  finger('touchend', 150)
  await expect.poll(() => document.querySelectorAll('section').length).toBe(1)
  expect(below!.style.transform).toBe('')
})
