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
  try {
    await compressApp(phone.appFolder)
    return [...(await measureSignIn(phone)), ...(await measureKeeping(phone))]
  } finally {
    await phone.close()
  }
}

type TestPhone = Awaited<ReturnType<typeof startPhone>>

/** Each line is an address of its own, at which the phone keeps nothing yet. */
async function openOnSlowLine({ server, context }: TestPhone) {
  const line = await openSlowLine(Number(new URL(server.url).port))
  const page = await context.newPage()
  await slowDown(page)
  await page.goto(line.url, { waitUntil: 'commit' })
  return { page, line }
}

async function measureSignIn(phone: TestPhone): Promise<Figure[]> {
  const { account } = await phone.server.newUser()
  const { page, line } = await openOnSlowLine(phone)
  const shown = await page.waitForFunction(() => document.querySelector('form') && performance.now())
  await page.waitForTimeout(typingTime)
  await signIn(page, account)
  const tapped = performance.now()
  await homeBar(page).waitFor()
  const [first, home] = [Number(await shown.jsonValue()), performance.now() - tapped]
  await page.close()
  line.close()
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
}

/** Until every screen opens without a network, while nobody signs in. */
async function measureKeeping(phone: TestPhone): Promise<Figure[]> {
  const { page, line } = await openOnSlowLine(phone)
  // The page itself is kept last.
  const time = await page.evaluate(async () => {
    while (performance.now() < 60_000 && !(await caches.match('/')))
      await new Promise(resolve => setTimeout(resolve, 50))
    return performance.now()
  })
  const { requests, bytes } = line.traffic
  await page.close()
  line.close()
  return [
    {
      figure: 'first visit at 1.6 Mbit/s: the whole app on the phone',
      value: milliseconds(time),
      goal: 'at most 10 s',
    },
    { figure: 'requests for it', value: `${requests}`, goal: 'at most 60' },
    { figure: 'what they fetch', value: `${Math.round(bytes / 1000)} kB`, goal: 'at most 1250 kB' },
  ]
}

/** A slow way to a port, which all connections share. The browser's own throttling would spare the workers. */
async function openSlowLine(port: number) {
  const traffic = { requests: 0, bytes: 0 }
  let freeAt = 0
  const travel = (arrive: () => unknown) => setTimeout(arrive, roundTrip / 2)
  async function download(from: Socket, to: Socket) {
    for await (const chunk of from as AsyncIterable<Buffer>) {
      traffic.bytes += chunk.length
      for (let start = 0; start < chunk.length; start += packetSize) {
        const packet = chunk.subarray(start, start + packetSize)
        freeAt = Math.max(freeAt, performance.now()) + packet.length / bytesPerMillisecond
        await new Promise(resolve => setTimeout(resolve, freeAt - performance.now()))
        travel(() => to.write(packet))
      }
    }
  }
  const server = createServer({ noDelay: true }, phone => {
    const sandbox = connect({ port, host: '127.0.0.1', noDelay: true })
    phone.on('data', (chunk: Buffer) => {
      // A browser sends each request's head in one piece, and the next one only after the reply.
      if (/^[A-Z]+ \//.test(chunk.toString('latin1', 0, 9))) traffic.requests++
      travel(() => sandbox.write(chunk))
    })
    phone.on('close', () => sandbox.destroy()).on('error', () => {})
    download(sandbox, phone).then(
      () => travel(() => phone.end()),
      () => phone.destroy(),
    )
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return { url, traffic, close: () => server.close() }
}
