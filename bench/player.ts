import { openConversation } from '../e2e/steps'
import { type Figure, median, milliseconds } from './figure'
import { onSlowPhone } from './slow_phone'

const groups = 4
const voicesInGroup = 2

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
export async function measurePlayer(): Promise<Figure[]> {
  return onSlowPhone({ messages: 10_000 }, async ({ page, server, me, friend }) => {
    const say = async () => {
      for (let voice = 0; voice < voicesInGroup; voice++)
        await server.send(friend.id, me.id, { voice: 'morning' })
      await server.delivered(me.id)
    }
    await say()
    await openConversation(page, friend.name)
    await page.evaluate(noteSilences)
    await page.getByRole('button', { name: /^播放对话/ }).tap()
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
