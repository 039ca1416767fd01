import type { Page } from 'playwright-core'
import type {} from '../e2e/data_layer/main'
import { startPhone } from '../e2e/phone'
import { homeBar } from '../e2e/steps'
import type { Somebody, TestControls } from '../sandbox/test_controls'
import { slowDown } from './figure'

const dataLayer = 'e2e/data_layer/index.html'
/** In milliseconds. */
const afterStart = 3000
const surnames =
  '赵钱孙李周吴郑王冯陈褚卫蒋沈韩杨朱秦尤许何吕施张孔曹严华金魏陶姜戚谢邹喻柏水窦章云苏潘葛奚范彭郎鲁韦'
const syllables = '安博晨东恩芳刚海佳凯兰明宁平庆然思婷文欣阳泽'

/** What the phone holds beyond a new account's welcome. */
interface Contents {
  /** Texts in the conversation with 陈晨, a minute apart; only the first says "很久以前". */
  messages?: number
  /** The name of a group in which 陈晨 has written them instead. */
  group?: string
  /** How many of the newest of them. */
  unread?: number
  /** Conversations of one message, each with a further friend. */
  conversations?: number
  friends?: number
  /** Among conversations with these friends, and as many with groups. The first are the busiest and the newest. */
  spread?: { friends: number; messages: number }
  /** Pictures in the conversation with 陈晨, each with one cached file. */
  pictures?: number
}

export interface SlowPhone {
  page: Page
  server: TestControls
  me: Somebody
  /** Whom the long conversation is with. */
  friend: Somebody
  /** The further friends. */
  crowd: Omit<Somebody, 'account'>[]
}

/** Measures the built app on a slowed phone, on which a new user is at home. */
export async function onSlowPhone<T>(
  contents: Contents,
  measure: (phone: SlowPhone) => Promise<T>,
): Promise<T> {
  const { messages = 0, unread = 0, conversations = 0, friends = 0 } = contents
  const phone = await startPhone([dataLayer, ''])
  try {
    const { server } = phone
    const [me, friend] = [await server.newUser(), await server.person('陈晨')]
    const names = Array.from(
      { length: Math.max(friends, conversations, contents.spread?.friends ?? 0) },
      (_, index) => nameAt(index),
    )
    const crowd = await server.addFriends(me.id, names)

    // The app without its screens fills the stores, which the app then finds.
    const filler = await phone.open(dataLayer)
    await filler.waitForFunction(() => globalThis.app)
    await filler.evaluate(account => app.signInByCode(account), me.account)
    await server.delivered(me.id)
    const histories = crowd
      .slice(0, conversations)
      .map(({ id, name }) => ({ id, name, count: 1, unread: 0, groupId: '' }))
    const groupId = contents.group ? await server.group(me.id, contents.group) : ''
    if (messages) histories.push({ id: friend.id, name: friend.name, count: messages, unread, groupId })
    await filler.evaluate(async all => {
      for (const { id, count, ...options } of all) await app.fill(id, count, options)
    }, histories)
    const { pictures, spread } = contents
    if (spread)
      await filler.evaluate(([people, count]) => app.fillAll(people, count), [
        crowd.slice(0, spread.friends),
        spread.messages,
      ] as const)
    if (pictures)
      await filler.evaluate(({ id, name, count }) => app.fillWithPictures(id, name, count), {
        ...friend,
        count: pictures,
      })
    await filler.close()

    const page = await phone.open()
    await homeBar(page).waitFor()
    // By then home has fetched what the server keeps.
    while (!(await server.log('request', '/chat_group/get_remarks')).length) await page.waitForTimeout(50)
    await slowDown(page)
    return await measure({ page, server, me, friend, crowd })
  } finally {
    await phone.close()
  }
}

function nameAt(index: number): string {
  const given = Math.floor(index / surnames.length)
  const [first, second] = [given, Math.floor(given / syllables.length) + index].map(
    at => syllables[at % syllables.length],
  )
  return `${surnames[index % surnames.length]}${first}${second}`
}

/** Starts the app anew, and lets it finish what it does after a start: that has figures of its own. */
export async function restart(page: Page) {
  await page.reload()
  await homeBar(page).waitFor()
  await page.waitForTimeout(afterStart)
  await page.waitForLoadState('networkidle')
}
