import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import type { SandboxOptions } from '../sandbox/server'
import { App } from './running_app'

export type { App, Phone, UserPhone } from './running_app'
export * from './senses'
export * from './steps'

/** One app for all tests of a file. */
export function useApp(options?: SandboxOptions, browserArgs?: string[]): App {
  const app = new App()
  beforeAll(() => app.start(options, browserArgs))
  afterEach(async ({ task }) => {
    if (task.result?.state === 'fail') console.error(await app.describe())
    for (const context of app.browser.contexts()) await context.close()
    expect(app.errors.splice(0)).toEqual([])
  })
  afterAll(() => app.close())
  return app
}
