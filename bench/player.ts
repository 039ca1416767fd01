import type { Page } from 'playwright-core'
import { button, openConversation, screen } from '../e2e/steps'
import { SessionType } from '../src/model/enum/enums'
import { type Figure, median, milliseconds, timeUntil } from './figure'
import { onSlowPhone } from './slow_phone'

const groups = 4
const voicesInGroup = 2
const moves = 200
const conversations = 300
const topicVoices = 300

const openPlayer = (page: Page) => page.getByRole('button', { name: /^播放对话/ }).tap()

declare global {
  /** From the end of each sound to the beginning of the next, in milliseconds. */
  var silences: number[]
}

/** Runs in the app. Its players are not in the document, so their events reach nobody else. */
function noteSilences() {
  globalThis.silences = []
  let end: number | undefined
  const onEnded = () => void (end = performance.now())
  function onPlaying() {
    if (end) silences.push(performance.now() - end)
    end = undefined
  }
  // oxlint-disable-next-line typescript/unbound-method -- called with its element below
  const { play } = HTMLMediaElement.prototype
  HTMLMediaElement.prototype.play = function () {
    this.addEventListener('ended', onEnded, { capture: true })
    this.addEventListener('playing', onPlaying)
    return play.call(this)
  }
}

/** The silences of the hands-free player, at the end of a long conversation, with voices that the phone doesn't have. */
async function measureSilences(): Promise<Figure[]> {
  return onSlowPhone({ messages: 10_000 }, async ({ page, server, me, friend }) => {
    const say = async () => {
      for (let voice = 0; voice < voicesInGroup; voice++)
        await server.send(friend.id, me.id, { voice: 'morning' })
      await server.delivered(me.id)
    }
    await say()
    await openConversation(page, friend.name)
    await page.evaluate(noteSilences)
    await openPlayer(page)
    // What arrives while a group is on screen becomes the next one.
    const sounds = voicesInGroup + 1
    const heard = (count: number) =>
      page.waitForFunction(wanted => silences.length >= wanted, count, { polling: 100, timeout: 120_000 })
    await heard(1)
    for (let group = 1; group < groups; group++) {
      await say()
      await heard(group * sounds)
    }
    await heard(groups * sounds - 1)
    const all = await page.evaluate(() => silences)
    const before = (isSummary: boolean) =>
      milliseconds(median(all.filter((_, index) => (index % sounds === sounds - 1) === isSummary)))
    return [
      {
        figure: 'player: from an item’s end to the next voice',
        value: before(false),
        goal: 'at most 300 ms',
      },
      { figure: 'player: to the next group’s summary', value: before(true), goal: 'at most 600 ms' },
    ]
  })
}

/** Each from the tap to the end of the first frame with the next group. Runs in the app. */
async function timeMoves(count: number) {
  const group = () => document.querySelector('[aria-label=播放内容]')
  const times: number[] = []
  while (times.length < count) {
    const [before, start] = [group(), performance.now()]
    document.querySelector<HTMLElement>('[aria-label=下一段]')!.click()
    do {
      if (performance.now() - start > 20_000) throw new Error(`Move ${times.length + 1} led nowhere`)
      await new Promise(requestAnimationFrame)
    } while (group() === before)
    await new Promise(resolve => setTimeout(resolve))
    times.push(performance.now() - start)
  }
  return times
}

/** Skips through a long conversation from its beginning. One sender has written it, so each group is a page of 50. */
async function measureMoves(): Promise<Figure[]> {
  const messages = 50 * (moves + 1)
  return onSlowPhone({ messages, unread: messages }, async ({ page, friend }) => {
    await openConversation(page, friend.name)
    await page.getByRole('button', { name: /条新消息/ }).waitFor()
    await openPlayer(page)
    await page.getByText('很久以前的一句话').waitFor()
    await button(page, '暂停').tap()
    const times = await page.evaluate(timeMoves, moves)
    const [first, last] = [times.slice(0, 9), times.slice(-9)].map(some => milliseconds(median(some)))
    return [
      { figure: `player: move ${moves} in 10,000 messages`, value: last!, goal: `as the first: ${first}` },
    ]
  })
}

async function measureList(): Promise<Figure[]> {
  return onSlowPhone({ conversations }, async ({ page, server, me, friend }) => {
    // Each is a line of the card.
    for (let turn = 0; turn < 10; turn++) {
      await server.send(friend.id, me.id, { picture: 'tea' })
      await server.write(friend.id, me.id, `第${turn}杯`)
    }
    await server.delivered(me.id)
    await openConversation(page, friend.name)
    await screen(page, '/chat').getByText('第9杯').waitFor()
    await openPlayer(page)
    await button(page, '暂停').tap()
    const times: number[] = []
    for (let round = 0; round < 5; round++) {
      times.push(await timeUntil(button(page, '播放列表'), '[aria-label=当前播放对话] [aria-current=true]'))
      await button(page, '关闭播放列表').tap()
      await screen(page, '/chatPlayerList').waitFor({ state: 'detached' })
    }
    const figure = `player: the list’s first card, ${conversations} conversations`
    const goal = 'at most 300 ms'
    return [
      { figure, value: milliseconds(times[0]!), goal },
      {
        figure: 'player: the same when it’s opened again',
        value: milliseconds(median(times.slice(1))),
        goal,
      },
    ]
  })
}

/** Runs in the app: scrolls until every page has come, and back. */
async function loadTopic(voices: number) {
  const list = document.querySelector('[aria-label=播放内容] > div')!
  while (
    list.querySelectorAll('[data-play-key]:not([data-play-key^=brief], [data-play-key] *)').length < voices
  ) {
    list.scrollTop = list.scrollHeight - list.clientHeight - Math.random() * 100
    await new Promise(resolve => setTimeout(resolve, 100))
  }
  list.scrollTop = 0
}

/** Runs in the app. */
async function framesPerSecond(seconds: number) {
  let frames = 0
  for (const end = performance.now() + seconds * 1000; performance.now() < end; frames++)
    await new Promise(requestAnimationFrame)
  return frames / seconds
}

async function measureTopic(): Promise<Figure[]> {
  return onSlowPhone({}, async ({ page, server, me, friend }) => {
    const conversation = { sessionId: me.id, sessionType: SessionType.User }
    const { topic } = await server.as<{ topic: { id: string } }>(
      friend.id,
      '/topic/start_session_topic',
      conversation,
    )
    for (let voice = 0; voice < topicVoices; voice++)
      await server.speakInTopic(voice % 4 < 2 ? friend.id : me.id, topic.id, { voice: 'morning' })
    await server.delivered(me.id)
    await openConversation(page, friend.name)
    await button(page, '静音').tap()
    await page.evaluate(loadTopic, topicVoices)
    await button(page, '播放').tap()
    const value = (await page.evaluate(framesPerSecond, 12)).toFixed(0)
    return [
      {
        figure: `player: frames a second in a muted topic of ${topicVoices} voices`,
        value,
        goal: 'at least 55',
      },
    ]
  })
}

export const playerMeasurements = {
  player_silences: measureSilences,
  player_moves: measureMoves,
  player_list: measureList,
  player_topic: measureTopic,
}
