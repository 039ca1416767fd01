import { startPhone } from '../e2e/phone'
import { homeBar, signIn } from '../e2e/steps'
import { compressApp } from '../scripts/compress.mjs'
import { type Figure, milliseconds, slowDown } from './figure'
import { openSlowLine } from './slow_line'

/** 1.6 Mbit/s. */
const speed = { down: 200, up: Infinity, delay: 75 }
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
  const line = await openSlowLine(Number(new URL(server.url).port), speed)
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
