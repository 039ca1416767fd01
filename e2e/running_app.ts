import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import { type RunningSandbox, type SandboxOptions, startSandbox } from '../sandbox/server'
import { type Somebody, TestControls } from '../sandbox/test_controls'
import { toSourcePlaces } from '../scripts/source_places.mjs'
import { launchOptions } from './chromium'
import { noteSoundsAndMessages } from './senses'
import { homeBar, signIn } from './steps'

/** A phone on which the app has been opened. Closing its context loses everything that it keeps. */
export interface Phone {
  context: BrowserContext
  page: Page
}

/** A phone on which somebody is signed in. */
export type UserPhone = Phone & Somebody

interface Screen {
  width?: number
  height?: number
}

/** How many times faster than usual screens slide and fade. What depends on such a movement is tested without this. */
const pace = 8

/**
 * Runs in the app, before it starts. A test taps again at once, which the app would take for a double tap: its clock for
 * gestures moves on as if a hand had taken its time.
 */
function tapLikeAHand() {
  // oxlint-disable-next-line typescript/unbound-method -- called with its event below
  const { get: timeOf } = Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp')!
  let pauses = 0
  Object.defineProperty(Event.prototype, 'timeStamp', {
    get(this: Event) {
      return (timeOf!.call(this) as number) + pauses
    },
  })
  addEventListener('pointerdown', () => (pauses += 500), true)
}

/** The built app, its sandbox and a browser. */
export class App {
  controls!: TestControls
  browser!: Browser
  /** What nobody in the app caught. A test that causes an error takes it out. */
  readonly errors: string[] = []
  #sandbox!: RunningSandbox

  get url() {
    return this.#sandbox.url
  }

  async start(options?: SandboxOptions, browserArgs: string[] = []) {
    const sandbox = startSandbox({ seed: 5, speed: 20, controls: true, appFolder: 'dist/app', ...options })
    this.browser = await chromium.launch(launchOptions(...browserArgs))
    this.#sandbox = await sandbox
    this.controls = new TestControls(this.url)
  }

  async close() {
    await this.browser.close()
    await this.#sandbox.close()
  }

  /** What each phone shows and last said, and what the server was last asked, for whoever reads why a test failed. */
  async describe(): Promise<string> {
    const pages = this.browser.contexts().flatMap(context => context.pages())
    const screens = pages.flatMap(page => [
      page.ariaSnapshot().catch(String),
      page.evaluate(() => said.join('\n')).catch(String),
    ])
    const requests = (await this.controls.log('request')).slice(-20).map(({ path }) => path)
    return [...(await Promise.all(screens)), requests.join('\n')].join('\n\n')
  }

  async openPhone({ width = 360, height = 780 }: Screen = {}): Promise<Phone> {
    const context = await this.browser.newContext({ viewport: { width, height }, hasTouch: true })
    context.setDefaultTimeout(20_000)
    await context.addInitScript(noteSoundsAndMessages)
    await context.addInitScript(tapLikeAHand)
    return { context, page: await this.openPage(context) }
  }

  /** A new user with a finished profile, at home on a phone of their own. A second call gives a friend's phone. */
  async newUser({ name, ...screen }: Screen & { name?: string } = {}): Promise<UserPhone> {
    return this.openSignedIn(await this.controls.newUser(name), screen)
  }

  /** Signs in on a new phone, and waits until it has what was waiting for it. */
  async openSignedIn(user: Somebody, screen?: Screen): Promise<UserPhone> {
    const phone = await this.openPhone(screen)
    await phone.context.grantPermissions(['microphone', 'camera', 'notifications'])
    await signIn(phone.page, user.account)
    await homeBar(phone.page).waitFor()
    await this.controls.delivered(user.id)
    return { ...phone, ...user }
  }

  /** Another start of the app on the same phone. */
  async openPage(context: BrowserContext): Promise<Page> {
    const page = await context.newPage()
    page.on('pageerror', ({ message, stack }) => this.errors.push(toSourcePlaces(stack ?? message)))
    const session = await context.newCDPSession(page)
    // Only while this is on does the pace outlast a reload.
    await session.send('Animation.enable')
    await session.send('Animation.setPlaybackRate', { playbackRate: pace })
    await page.goto(this.url)
    return page
  }
}
