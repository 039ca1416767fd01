import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { build } from 'vite'
import { startSandbox } from '../sandbox/server'
import { TestControls } from '../sandbox/test_controls'
import { launchOptions } from './chromium'

/**
 * A phone that keeps what is stored on it, and a sandbox that serves the app to it, or other pages of this repository.
 * A test's own browser contexts are private windows, whose storage is another and slower one.
 */
export async function startPhone(pagePaths = ['']) {
  const folder = mkdtempSync(join(tmpdir(), 'phone-'))
  const appFolder = join(folder, 'app')
  // One by one, so that each is split into files as it would be alone.
  for (const path of pagePaths) {
    const rolldownOptions = { input: path || 'index.html' }
    await build({ logLevel: 'warn', build: { outDir: appFolder, emptyOutDir: false, rolldownOptions } })
  }
  const sandbox = await startSandbox({ controls: true, seed: 1, appFolder })
  const context = await chromium.launchPersistentContext(join(folder, 'profile'), {
    ...launchOptions(),
    viewport: { width: 360, height: 780 },
    hasTouch: true,
    permissions: ['microphone', 'camera', 'notifications'],
  })
  return {
    appFolder,
    context,
    server: new TestControls(sandbox.url),
    /** Opens a page in a new window. */
    async open(pagePath = pagePaths.at(-1)) {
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
