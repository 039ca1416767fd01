import type {} from '../e2e/data_layer/main'
import type { Arrival } from '../sandbox/test_controls'
import { startPhone } from '../e2e/phone'
import { ChatType } from '../src/model/enum/chat_type'
import { SessionType } from '../src/model/enum/enums'
import { MQTTMessageType } from '../src/model/push_message'
import { type Figure, median, milliseconds, slowDown } from './figure'

const burst = 1000
const history = 100_000

function messageTo(to: string, from: string, content: string) {
  const [sender, chatUser] = [from, to].map(id => ({ id, userType: 1, name: id, avatarThumbnail: '' }))
  const createdAt = Math.floor(Date.now() / 1000)
  const session = { sessionId: to, sessionType: SessionType.User }
  return { id: content, ...session, sender, chatUser, chatType: ChatType.Text, content, createdAt }
}

/** The stores and the push connection, on a phone with one long conversation. */
export async function measureData(): Promise<Figure[]> {
  const phone = await startPhone(['e2e/data_layer/index.html'])
  try {
    const { server } = phone
    const page = await phone.open()
    await page.waitForFunction(() => globalThis.app)
    const { id: me } = await page.evaluate(() => app.signInByCode('bench@example.com'))
    const friend = (await server.people())[0]!.id
    await page.evaluate(([id, count]) => app.fill(id, count), [friend, history] as const)
    await slowDown(page)

    const newest = await page.evaluate(async id => {
      const times: number[] = []
      for (let round = 0; round < 15; round++) {
        const start = performance.now()
        await app.ChatCache.getChatsBefore(id, undefined, 20)
        times.push(performance.now() - start)
      }
      return times
    }, friend)

    const found = await page.evaluate(async id => {
      const times: number[] = []
      for (let round = 0; round < 5; round++) {
        const start = performance.now()
        const [hit] = await app.ChatCache.queryChatDataByKeyInSession(id, '很久以前', '')
        if (!hit) throw new Error('Nothing was found')
        times.push(performance.now() - start)
      }
      return times
    }, friend)

    const hearing: number[] = []
    for (let round = 0; round < 15; round++) {
      const heard = await page.evaluateHandle(() => {
        const { eventBus, events } = app
        // In an object, since a promise would be waited for.
        return {
          time: new Promise<number>(resolve =>
            eventBus.on(events.NewPushChatEvent, () => resolve(Date.now())),
          ),
        }
      })
      const chat = messageTo(me, friend, `message ${round}`)
      const start = Date.now()
      await server.push(me, MQTTMessageType.PushChat, { chats: [chat] })
      hearing.push((await heard.evaluate(({ time }) => time)) - start)
    }

    await page.evaluate(() => app.mqttClient.stop())
    for (let message = 0; message < burst; message++) await server.write(friend, me, `burst ${message}`)
    const earlier = (await server.log('puback')).length
    await page.reload()
    let acknowledged: Arrival[] = []
    while (acknowledged.length < burst) {
      await new Promise(resolve => setTimeout(resolve, 100))
      acknowledged = (await server.log('puback')).slice(earlier)
    }
    const connected = (await server.log('connect')).at(-1)!
    const stored = acknowledged.at(-1)!.at - connected.at

    return [
      {
        figure: `${burst} pushed messages stored`,
        value: milliseconds(stored),
        goal: 'at most 1 s',
      },
      {
        figure: `newest 20 of ${history} messages`,
        value: milliseconds(median(newest)),
        goal: 'at most 10 ms',
      },
      {
        figure: `a text found in ${history} messages`,
        value: milliseconds(median(found)),
        goal: 'at most 200 ms',
      },
      {
        figure: 'a pushed message, from the server to its event',
        value: milliseconds(median(hearing)),
        goal: 'at most 50 ms',
      },
    ]
  } finally {
    await phone.close()
  }
}
