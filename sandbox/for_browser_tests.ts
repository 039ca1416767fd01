import type { TestProject } from 'vitest/node'
import { startSandbox } from './server'

declare module 'vitest' {
  interface ProvidedContext {
    /** The address of a sandbox for tests that run in Chromium. */
    sandbox: string
  }
}

export default async function setup({ provide }: TestProject) {
  const sandbox = await startSandbox({ controls: true })
  provide('sandbox', sandbox.url)
  return () => sandbox.close()
}
