import { type AddressInfo, connect, createServer, type Socket } from 'node:net'
import { startPhone } from '../e2e/phone'
import { homeBar, signIn } from '../e2e/steps'
import { compressApp } from '../scripts/compress.mjs'
import { type Figure, milliseconds, slowDown } from './figure'

/** 1.6 Mbit/s. */
const bytesPerMillisecond = 200
const roundTrip = 150
const packetSize = 1500
/** How long somebody takes to fill in the sign-in page, in milliseconds. */
const typingTime = 3000

/** A phone that has never seen the app, on a poor network. */
export async function measureFirstVisit(): Promise<Figure[]> {
  const phone = await startPhone()
  const line = await openSlowLine(Number(new URL(phone.server.url).port))
  try {
    await compressApp(phone.appFolder)
    const { account } = await phone.server.newUser()
    const page = await phone.context.newPage()
    await slowDown(page)
    await page.goto(line.url, { waitUntil: 'commit' })
    const shown = await page.waitForFunction(() => document.querySelector('form') && performance.now())
    await page.waitForTimeout(typingTime)
    await signIn(page, account)
    const tapped = performance.now()
    await homeBar(page).waitFor()
    const [first, home] = [Number(await shown.jsonValue()), performance.now() - tapped]
    return [
      {
        figure: 'first visit at 1.6 Mbit/s: the sign-in page',
        value: milliseconds(first),
        goal: 'at most 2 s',
      },
      {
        figure: 'first visit at 1.6 Mbit/s: sign-in to home',
        value: milliseconds(home),
        goal: 'at most 2 s',
      },
    ]
  } finally {
    await phone.close()
    line.close()
  }
}

/** A slow way to a port, which all connections share. The browser's own throttling would spare the workers. */
async function openSlowLine(port: number) {
  let freeAt = 0
  const travel = (arrive: () => unknown) => setTimeout(arrive, roundTrip / 2)
  async function download(from: Socket, to: Socket) {
    for await (const chunk of from as AsyncIterable<Buffer>)
      for (let start = 0; start < chunk.length; start += packetSize) {
        const packet = chunk.subarray(start, start + packetSize)
        freeAt = Math.max(freeAt, performance.now()) + packet.length / bytesPerMillisecond
        await new Promise(resolve => setTimeout(resolve, freeAt - performance.now()))
        travel(() => to.write(packet))
      }
  }
  const server = createServer({ noDelay: true }, phone => {
    const sandbox = connect({ port, host: '127.0.0.1', noDelay: true })
    phone.on('data', chunk => travel(() => sandbox.write(chunk)))
    phone.on('close', () => sandbox.destroy()).on('error', () => {})
    download(sandbox, phone).then(
      () => travel(() => phone.end()),
      () => phone.destroy(),
    )
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, close: () => server.close() }
}
