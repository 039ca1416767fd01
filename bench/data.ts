import type {} from '../e2e/data_layer/main'
import { startPhone } from '../e2e/phone'
import { type Figure, median, milliseconds, slowDown } from './figure'

const burst = 1000
const history = 100_000

declare global {
  /** What has happened on the push connection since the page was opened. */
  var pushes: {
    firstArrival: number
    lastArrival: number
    acknowledged: number
    lastAcknowledgement: number
    /** How long after its arrival the event of each message was heard. */
    hearing: number[]
  }
}

/** Runs in the page, before the app. */
function observePushes() {
  const pushes: typeof globalThis.pushes = {
    firstArrival: 0,
    lastArrival: 0,
    acknowledged: 0,
    lastAcknowledgement: 0,
    hearing: [],
  }
  globalThis.pushes = pushes
  globalThis.WebSocket = class extends WebSocket {
    constructor(...address: ConstructorParameters<typeof WebSocket>) {
      super(...address)
      this.addEventListener('message', () => {
        pushes.lastArrival = performance.now()
        pushes.firstArrival ||= pushes.lastArrival
      })
    }
    override send(packets: Uint8Array<ArrayBuffer>) {
      super.send(packets)
      if (packets[0]! >> 4 !== 4) return
      pushes.acknowledged += packets.length / 4
      pushes.lastAcknowledgement = performance.now()
    }
  }
}

/** The stores and the push connection, on a phone with one long conversation. */
export async function measureData(): Promise<Figure[]> {
  const phone = await startPhone('e2e/data_layer/index.html')
  try {
    const { server, context } = phone
    await context.addInitScript(observePushes)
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
        await app.ChatCache.loadPreviousChatData(id, 0, 1, 20)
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

    await page.evaluate(() => {
      const { eventBus, events } = app
      eventBus.on(events.NewPushChatEvent, () => pushes.hearing.push(performance.now() - pushes.lastArrival))
    })
    for (let round = 1; round <= 15; round++) {
      await server.write(friend, me, `message ${round}`)
      await page.waitForFunction(count => pushes.hearing.length >= count, round)
    }
    const hearing = await page.evaluate(() => pushes.hearing)

    await page.evaluate(() => app.mqttClient.stop())
    for (let message = 0; message < burst; message++) await server.write(friend, me, `burst ${message}`)
    await page.reload()
    await page.waitForFunction(count => pushes.acknowledged >= count, burst)
    const stored = await page.evaluate(() => pushes.lastAcknowledgement - pushes.firstArrival)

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
        figure: 'a pushed message, from the socket to its event',
        value: milliseconds(median(hearing)),
        goal: 'at most 50 ms',
      },
    ]
  } finally {
    await phone.close()
  }
}
