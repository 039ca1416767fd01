import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { startPhone } from '../e2e/phone'
import { noteSoundsAndMessages } from '../e2e/senses'
import { conversationRow, homeBar, screen, signIn } from '../e2e/steps'
import type { Somebody, TestControls } from '../sandbox/test_controls'
import { SessionType } from '../src/model/enum/enums'
import { type Figure, median } from './figure'
import { timeToComplete, type Wait, watchView } from './in_view'
import { openSlowLine, unhindered } from './slow_line'
import { restart } from './slow_phone'

/** A round for each. */
const friends = ['林夏', '周一鸣', '陈晨']
/** 1.6 Mbit/s down and 0.75 up. */
const weakLine = { down: 200, up: 94, delay: 150 }
const feedPath = '/media/get_friend_medias'

/** In milliseconds. */
const swipeTime = 300
const readingTime = 1000

/** How many times its floor each may take. */
const goals = {
  'the feed’s first screen': 1.3,
  'a post at which one stops after scrolling past four': 1.3,
  'a post to which one scrolls on when the last is complete': 1.5,
  'a voice, tapped while the feed’s photos load': 1.3,
  'a post with three photos': 1.3,
  'a conversation with ten photos': 1.3,
  'a start whose files aren’t on the phone yet': 2,
}
type Waits = Partial<Record<keyof typeof goals, Wait>>

interface Phone {
  page: Page
  server: TestControls
  me: Somebody
}

/** Prepares something on a fast line, and gives what measures it on the weak one. */
type Scene = (phone: Phone, round: number) => Promise<() => Promise<Waits>>

/** The processor isn't slowed down here: what counts is how well the line is used. */
async function measureScene(prepare: Scene): Promise<Figure[]> {
  const phone = await startPhone()
  try {
    const { server, context } = phone
    const line = await openSlowLine(Number(new URL(server.url).port), unhindered)
    await context.addInitScript(noteSoundsAndMessages)
    await context.addInitScript(watchView)
    const [me, page] = [await server.newUser(), await context.newPage()]
    await page.goto(line.url)
    await signIn(page, me.account)
    await homeBar(page).waitFor()
    await server.delivered(me.id)

    const found: Waits[] = []
    for (let round = 0; round < friends.length; round++) {
      const measure = await prepare({ page, server, me }, round)
      line.speed = weakLine
      found.push(await measure())
      // Whatever is still on its way comes at once.
      line.speed = unhindered
    }
    line.close()
    const names = Object.keys(found[0]!) as (keyof typeof goals)[]
    const waitsFor = (name: keyof typeof goals) => found.map(waits => waits[name]!)
    return names.map(name => figureOf(name, waitsFor(name)))
  } finally {
    await phone.close()
  }
}

/** As a multiple of the least that it can take: the time for its own bytes, and two round trips. */
function figureOf(name: keyof typeof goals, waits: Wait[]): Figure {
  const seconds = median(waits.map(({ milliseconds }) => milliseconds)) / 1000
  const floor = median(waits.map(({ bytes }) => bytes / weakLine.down + 4 * weakLine.delay)) / 1000
  return {
    figure: `on a weak network: ${name}`,
    value: `${seconds.toFixed(1)} s, ${(seconds / floor).toFixed(1)} times ${floor.toFixed(1)} s`,
    goal: `at most ${goals[name]} times`,
  }
}

const feed: Scene = async ({ page, server }, round) => {
  const texts = await publishPhotos(server, `第${round + 1}轮`)
  await restart(page)
  return async () => {
    const first = await timeToComplete(page, () => tapTab(page, '动态'), texts[0]!)
    const next = await timeToComplete(page, () => swipeTo(page, texts[1]!), texts[1]!)
    for (const passed of texts.slice(2, 6)) {
      await swipeTo(page, passed)
      await page.waitForTimeout(swipeTime)
    }
    const far = await timeToComplete(page, () => swipeTo(page, texts[6]!), texts[6]!)
    return {
      'the feed’s first screen': first,
      'a post to which one scrolls on when the last is complete': next,
      'a post at which one stops after scrolling past four': far,
    }
  }
}

const voice: Scene = async ({ page, server, me }, round) => {
  const [newest] = await publishPhotos(server, `有声${round + 1}`, 3)
  const { medias } = await server.as<{ medias: object[] }>(me.id, feedPath, { size: 10 })
  const { basePath } = await server.upload(me.id, ['voice'], recording)
  const audio = { id: newest, audioPath: `${basePath}/voice`, duration: 12_000_000, size: recording.length }
  await restart(page)
  const data = { medias: [{ ...medias[0], audio }, ...medias.slice(1)], noMoreData: true }
  await server.reply({ path: feedPath, data })
  return async () => {
    await tapTab(page, '动态')
    const bubble = page.locator('article', { hasText: newest }).getByRole('button', { name: '语音' }).first()
    await bubble.waitFor()
    await page.waitForTimeout(readingTime)
    const tapped = performance.now()
    await click(bubble)
    await page.waitForFunction(() => sounds.length)
    const wait = { milliseconds: performance.now() - tapped, bytes: recording.length }
    return { 'a voice, tapped while the feed’s photos load': wait }
  }
}

const album: Scene = async ({ page, server }, round) => {
  const { id, name } = await server.person(friends[round]!)
  const text = `三张照片${round + 1}`
  await server.publish(id, undefined, { content: text, picture: postPhoto, albumCount: 3 })
  await restart(page)
  await tapTab(page, '好友')
  await page.getByRole('button', { name }).first().tap()
  const summary = '3张图片'
  const post = screen(page, '/user_profile').getByRole('button', { name: summary })
  await post.waitFor()
  await page.waitForFunction(wanted => view.isComplete(wanted), summary)
  return async () => ({ 'a post with three photos': await timeToComplete(page, () => click(post), text) })
}

const conversation: Scene = async ({ page, server, me }, round) => {
  const { id, name } = await server.person(friends[round]!)
  const session = { sessionId: me.id, sessionType: SessionType.User }
  for (let count = 0; count < 10; count++) {
    const { requestId, basePath } = await server.upload(id, ['image/image'], chatPhoto)
    const image = { imagePath: `${basePath}/image/image`, width: 480, height: 360, size: chatPhoto.length }
    await server.as(id, '/chat/add_image_chat', { requestId, image, ...session })
  }
  await server.delivered(me.id)
  await restart(page)
  const row = (await conversationRow(page, name)).getByRole('button', { name: '图片' })
  return async () => ({
    'a conversation with ten photos': await timeToComplete(page, () => click(row), name),
  })
}

const start: Scene = async ({ page }) => {
  await restart(page)
  await page.evaluate(async () => {
    const files = await (await navigator.storage.getDirectory()).getDirectoryHandle('files')
    await files.removeEntry('m_cache', { recursive: true })
  })
  const reload = () => page.reload({ waitUntil: 'commit' })
  return async () => ({
    'a start whose files aren’t on the phone yet': await timeToComplete(page, reload, '消息与通知'),
  })
}

/** What somebody with a weak network waits for, each on a phone of its own. */
export const weakMeasurements = {
  weak_feed: () => measureScene(feed),
  weak_voice: () => measureScene(voice),
  weak_post: () => measureScene(album),
  weak_conversation: () => measureScene(conversation),
  weak_start: () => measureScene(start),
}

/** As large as a real one, unlike the sandbox's own pictures: what stands behind its end isn't looked at. */
function photoOf(bytes: number) {
  const picture = readFileSync('sandbox/assets/lake.jpg')
  return new Uint8Array(Buffer.concat([picture, Buffer.alloc(bytes - picture.length)]))
}
const postPhoto = photoOf(243_000)
const chatPhoto = photoOf(68_000)
const recording = new Uint8Array(readFileSync('sandbox/assets/song.ogg'))

/** As many as the feed's first page; gives their texts, the newest first. */
async function publishPhotos(server: TestControls, text: string, albumCount = 1): Promise<string[]> {
  const authors = [await server.person('李小雨'), await server.person('张三')]
  const texts = Array.from({ length: 10 }, (_, index) => `${text}的第${index}张`)
  for (const [index, content] of [...texts.entries()].toReversed())
    await server.publish(authors[index % 2]!.id, undefined, { content, picture: postPhoto, albumCount })
  return texts
}

const click = (target: ReturnType<Page['locator']>) =>
  target.evaluate((element: HTMLElement) => element.click())

const tapTab = (page: Page, name: string) => click(homeBar(page).getByRole('button', { name }))

/** Brings the post with that text to the top. */
const swipeTo = (page: Page, text: string) =>
  page
    .locator('article', { hasText: text })
    .first()
    .evaluate(card => card.scrollIntoView())
