import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import { type RunningSandbox, type SandboxOptions, startSandbox } from '../sandbox/server'
import { TestControls } from '../sandbox/test_controls'
import { findChromium } from '../scripts/setup.mjs'

export { button, homeBar, signIn } from './steps'

const launchOptions = {
  executablePath: findChromium(),
  // A microphone that beeps and a camera with a moving picture, which nobody has to allow.
  args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
}

/** A phone on which the app has been opened. Closing its context loses everything that it keeps. */
export interface Phone {
  context: BrowserContext
  page: Page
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

  async start(options?: SandboxOptions) {
    const sandbox = startSandbox({ seed: 5, speed: 20, controls: true, appFolder: 'dist/app', ...options })
    this.browser = await chromium.launch(launchOptions)
    this.#sandbox = await sandbox
    this.controls = new TestControls(this.url)
  }

  async close() {
    await this.browser.close()
    await this.#sandbox.close()
  }

  async openPhone({ width = 360, height = 780 } = {}): Promise<Phone> {
    const context = await this.browser.newContext({ viewport: { width, height }, hasTouch: true })
    context.setDefaultTimeout(10_000)
    await context.addInitScript(keepMessages)
    return { context, page: await this.openPage(context) }
  }

  /** Another start of the app on the same phone. */
  async openPage(context: BrowserContext): Promise<Page> {
    const page = await context.newPage()
    page.on('pageerror', ({ message, stack }) => this.errors.push(stack ?? message))
    await page.goto(this.url)
    return page
  }
}

/** One app for all tests of a file. */
export function useApp(options?: SandboxOptions): App {
  const app = new App()
  beforeAll(() => app.start(options))
  afterEach(async () => {
    for (const context of app.browser.contexts()) await context.close()
    expect(app.errors.splice(0)).toEqual([])
  })
  afterAll(() => app.close())
  return app
}

declare global {
  var said: string[]
}

/** In the app: notes what it says, since the next message takes the place of the last at any time. */
function keepMessages() {
  globalThis.said = []
  const note = () => {
    const text = document.querySelector('[role=status]')?.textContent
    if (text) said.push(text)
  }
  new MutationObserver(note).observe(document, { childList: true, subtree: true })
}

/** Waits for something that the app says, and forgets it with all that came before. */
export const says = (page: Page, text: string) =>
  page.waitForFunction(wanted => {
    const index = said.findIndex(message => message.includes(wanted))
    return index >= 0 && said.splice(0, index + 1)
  }, text)
