import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { build } from 'vite'
import { startSandbox } from '../sandbox/server'
import { TestControls } from '../sandbox/test_controls'
import { findChromium } from '../scripts/setup.mjs'

/**
 * A phone that keeps what is stored on it, and a sandbox that serves the app to it, or another page of this repository.
 * A test's own browser contexts are private windows, whose storage is another and slower one.
 */
export async function startPhone(pagePath = '') {
  const folder = mkdtempSync(join(tmpdir(), 'phone-'))
  const appFolder = join(folder, 'app')
  const input = pagePath || 'index.html'
  await build({ logLevel: 'warn', build: { outDir: appFolder, rolldownOptions: { input } } })
  const sandbox = await startSandbox({ controls: true, seed: 1, appFolder })
  const context = await chromium.launchPersistentContext(join(folder, 'profile'), {
    executablePath: findChromium(),
    viewport: { width: 360, height: 780 },
    hasTouch: true,
  })
  return {
    server: new TestControls(sandbox.url),
    /** Opens the page in a new window. */
    async open() {
      const page = await context.newPage()
      await page.goto(`${sandbox.url}/${pagePath}`)
      return page
    },
    async close() {
      await context.close()
      await sandbox.close()
      rmSync(folder, { recursive: true, force: true })
    },
  }
}
