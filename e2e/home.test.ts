import type { BrowserContext, Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { MQTTMessageType } from '../src/model/push_message'
import { button, conversationRow, homeBar, says, signIn, useApp } from './app'

const app = useApp()
/** Demo people have a complete profile. */
let people: { id: string; name: string; account: string }[]
beforeAll(async () => void (people = await app.controls.people()))

const loginTitle = (page: Page) => page.getByRole('heading', { name: '登录' })

const openSignedIn = (index: number) => app.openSignedIn(people[index]!)

test('home fetches what the server keeps one after another, and one failure holds up nothing', async () => {
  await app.controls.reply({ path: '/speaker/in_use_spk', data: { speaker: 'broken' } })
  await openSignedIn(0)
  const expected = [
    '/speaker/in_use_spk',
    '/message_setting/get_message_setting',
    '/like/get_simple_likes',
    '/friend/get_friend_remarks',
    '/friend/get_friends',
    '/chat_setting/get_hide_nickname',
    '/chat_setting/get_do_not_disturb',
    '/chat_setting/get_top',
    '/media_setting/get_media_setting',
    '/group/get_groups_with_members',
    '/collection/get_simple_collections',
    '/chat_group/get_remarks',
  ]
  await expect
    .poll(async () => (await app.controls.log('request')).map(({ path }) => path!))
    .toContain(expected.at(-1))
  const asked = (await app.controls.log('request')).map(({ path }) => path!)
  // What failed may have been asked for again by now: the push connection stands.
  expect([...new Set(asked.filter(path => expected.includes(path)))]).toEqual(expected)
  const [report] = await app.controls.log('request', '/exception/add_exception')
  expect(report?.body?.content).toContain('FormatError')
})

test('friends’ new posts are marked at their tab', async () => {
  const { page, id } = await openSignedIn(1)
  const mark = page.getByLabel('有新动态')
  expect(await mark.count()).toBe(0)
  await app.controls.push(id, MQTTMessageType.PushUnreadMediaCount, { unreadFriendMediaCount: 1 })
  await mark.waitFor()
  await button(page, '我').tap()
  expect(await button(page, '我').getAttribute('aria-current')).toBe('page')
})

test('a new message is announced in the app, and by the phone once the app is left', async () => {
  const { page, context } = await app.openPhone()
  await context.grantPermissions(['notifications'])
  // The first profile covers the home screen, on which nothing need be announced.
  await signIn(page, 'announced@example.com')
  await page.getByRole('heading', { name: '完善资料' }).waitFor()
  const me = (await app.controls.people()).find(({ account }) => account === 'announced@example.com')!
  const friend = people[0]!
  await app.controls.write(friend.id, me.id, '在吗')
  await says(page, `${friend.name}在吗`)

  const setHidden = (isHidden: boolean) =>
    page.evaluate(value => {
      Object.defineProperty(document, 'hidden', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, isHidden)
  const notices = () =>
    page.evaluate(async () => {
      const { ready } = navigator.serviceWorker
      return (await (await ready).getNotifications())
        .filter(({ icon }) => icon)
        .map(({ title, body }) => `${title}: ${body}`)
    })
  // The browser forgets a notification that is asked for before it is on display.
  const showing = await page.evaluateHandle(async () => {
    const registration = await navigator.serviceWorker.ready
    const show = registration.showNotification.bind(registration)
    const done = new Promise<void>(resolve => {
      registration.showNotification = (...notice) => show(...notice).then(resolve)
    })
    return { done }
  })
  await setHidden(true)
  await app.controls.write(friend.id, me.id, '还在吗')
  await showing.evaluate(({ done }) => done)
  await expect.poll(notices).toContain(`${friend.name}: 还在吗`)
  await setHidden(false)
  await expect.poll(notices).toEqual([])
})

test('after 30 pushes that can’t be read the next message arrives, and none of them comes again', async () => {
  const { id } = await app.newUser()
  await app.controls.push(id, MQTTMessageType.PushChat, { chats: 'broken' }, 30)
  await app.controls.write(people[0]!.id, id, '还收得到吗')
  await app.controls.delivered(id)
  const reports = async () =>
    (await app.controls.log('request', '/exception/add_exception')).map(({ body }) => body!.content)
  await expect.poll(reports).toContainEqual(expect.stringContaining('chats: expected a list'))
})

test('who has signed in stays so, also without a network', async () => {
  const { page, context } = await openSignedIn(2)
  // The worker fetches the whole app first.
  const isKept = () => page.evaluate(async () => Boolean(await caches.match('/')))
  await expect.poll(isKept, { timeout: 40_000 }).toBe(true)
  await page.close()
  const again = await app.openPage(context)
  await homeBar(again).waitFor()
  await again.close()
  await context.setOffline(true)
  const offline = await app.openPage(context)
  await homeBar(offline).waitFor()
  await conversationRow(offline, '通知')
  expect(await offline.getByAltText('zelmar').count()).toBe(0)
  // Only a first visit is told early of the sign-in page's code.
  expect(await offline.locator('link[data-first-visit]').count()).toBe(0)
  const emojiWidth = await offline.evaluate(async () => {
    const emoji = Object.assign(new Image(), { src: '/images/emotion/哈哈.png' })
    await emoji.decode()
    return emoji.naturalWidth
  })
  expect(emojiWidth).toBe(96)
})

test('an app that stays open keeps its own code, over any number of updates', async () => {
  const page = await app.openPage(await app.browser.newContext())
  const isKept = () => page.evaluate(async () => Boolean(await caches.match('/')))
  await expect.poll(isKept, { timeout: 40_000 }).toBe(true)
  // As if the page were of the first of four builds, and the last had just arrived.
  await page.evaluate(async () => {
    const script = document.querySelector('script[type=module]')!.getAttribute('src')!
    await (await caches.open('first')).put(script, new Response(''))
    for (const name of ['second', 'third']) await caches.open(name)
    const [current] = await caches.keys()
    await (await caches.open(current!)).delete('/')
    ;(await navigator.serviceWorker.ready).active!.postMessage('opened')
  })
  await expect.poll(isKept).toBe(true)
  await expect
    .poll(() => page.evaluate(async () => (await caches.keys()).slice(1)))
    .toEqual(['first', 'third'])
})

test('a build that isn’t whole on the phone when the next one comes out keeps its own page', async () => {
  const context = await app.browser.newContext()
  const page = await app.openPage(context)
  const script = await page.locator('script[type=module]').getAttribute('src')
  const keptPage = () => page.evaluate(async () => (await caches.match('/'))?.text())
  await expect.poll(keptPage, { timeout: 40_000 }).toContain(script)

  await page.evaluate(async () => {
    for (const name of await caches.keys()) await (await caches.open(name)).delete('/')
  })
  const next = { contentType: 'text/html', body: '<script src="/assets/next.js"></script>' }
  await context.route(`${app.url}/`, route => route.fulfill(next), { times: 1 })
  const returnToNetwork = () => page.evaluate(() => dispatchEvent(new Event('online')))
  await expect.poll(() => returnToNetwork().then(keptPage)).toContain(script)
})

test('one window at a time shows the app', async () => {
  const { page, context } = await openSignedIn(3)
  const others = await Promise.all([app.openPage(context), app.openPage(context)])
  const shown = () => Promise.all([page, ...others].map(window => homeBar(window).count()))
  await expect.poll(async () => (await shown()).filter(Boolean)).toHaveLength(1)
  await button(page, '在这里使用').tap()
  await expect.poll(shown).toEqual([1, 0, 0])
})

/** Where a tap on a notification leads. A browser shows a window only after a real one: here it's only named. */
const wayFromNotice = (context: BrowserContext) =>
  context.serviceWorkers()[0]!.evaluate(async () => {
    const worker = self as unknown as ServiceWorkerGlobalScope
    await worker.registration.showNotification('zelmar')
    const [notification] = await worker.registration.getNotifications()
    return new Promise<string>(resolve => {
      WindowClient.prototype.focus = async function () {
        resolve(new URL(this.url).search)
        return this
      }
      Clients.prototype.openWindow = async () => {
        resolve('a new window')
        return null
      }
      worker.dispatchEvent(new NotificationEvent('notificationclick', { notification: notification! }))
    })
  })

test('a tap on a notification leads to the window that shows the app, or to a new one', async () => {
  const { page, context } = await app.newUser()
  const leadsTo = (place: string) => expect.poll(() => wayFromNotice(context)).toBe(place)
  const later = await context.newPage()
  await later.goto(`${app.url}/?later`)
  await homeBar(later).waitFor()
  await leadsTo('?later')
  await button(page, '在这里使用').tap()
  await button(later, '在这里使用').waitFor()
  await leadsTo('')
  await page.close()
  await leadsTo('a new window')
})

test('a sign-in that the server no longer accepts leads back to the sign-in page', async () => {
  const { page, id } = await openSignedIn(4)
  // Another refusal than that of the sign-in doesn't count.
  await app.controls.reply({ path: '/user/auto_login', code: 5000, msg: '' })
  await page.reload()
  await homeBar(page).waitFor()
  await app.controls.ask('revoke', { user: id })
  await app.controls.drop(id)
  await loginTitle(page).waitFor()
  await signIn(page, people[4]!.account)
  await homeBar(page).waitFor()
  await app.controls.reply({ path: '/user/auto_login', code: 3002, msg: '' })
  await page.reload()
  await page.getByText('登录过期').waitFor()
  await loginTitle(page).waitFor()
  expect(await homeBar(page).count()).toBe(0)
})

test.each(['files', 'settings'])('a start that can’t read its %s can be repeated', async missing => {
  const { context } = await app.openPhone()
  await context.addInitScript(kind => {
    if (sessionStorage.hasFailed) return
    sessionStorage.hasFailed = true
    const fail = () => {
      throw new Error('No storage')
    }
    if (kind === 'files') navigator.storage.getDirectory = fail
    else Object.defineProperty(window, 'localStorage', { get: fail })
  }, missing)
  const page = await app.openPage(context)
  await button(page, '重试').tap()
  await loginTitle(page).waitFor()
  // It is told by the places in the source, though the built app runs.
  expect(app.errors.splice(0).join()).toMatch(/No storage[^]+\(src\/host\/browser\/\w+\.ts:\d/)
})
