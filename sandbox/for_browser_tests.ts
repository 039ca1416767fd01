import type { AddressInfo } from 'node:net'
import type { TestProject } from 'vitest/node'
import { startSandbox } from './server'

declare module 'vitest' {
  interface ProvidedContext {
    /** The address of a sandbox for tests that run in Chromium. */
    sandbox: string
  }
}

export default async function setup(project: TestProject) {
  // Its server starts after this.
  const buildToolPort = () => (project.browser!.vite.httpServer!.address() as AddressInfo).port
  const sandbox = await startSandbox({ controls: true, buildToolPort })
  project.provide('sandbox', sandbox.url)
  return () => sandbox.close()
}
