import { availableParallelism } from 'node:os'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { launchOptions } from './e2e/chromium.ts'
import vite from './vite.config.ts'

// *.test.ts runs in Node, *.browser.test.ts(x) in Chromium, e2e/ drives the built app from Node.
export default mergeConfig(
  vite,
  defineConfig({
    test: {
      // The limits only end what hangs: a busy machine takes many times the usual seconds. `bench/` watches the speed.
      expect: { poll: { timeout: 20_000 } },
      testTimeout: 60_000,
      hookTimeout: 60_000,
      // The sandbox prints the codes that a server would send.
      onConsoleLog: log => !log.startsWith('Code for '),
      projects: [
        {
          extends: true,
          test: {
            name: 'node',
            environment: 'node',
            include: ['{src,sandbox}/**/*.test.{ts,tsx}'],
            exclude: ['**/*.browser.test.*'],
          },
        },
        {
          extends: true,
          test: {
            name: 'browser',
            include: ['src/**/*.browser.test.{ts,tsx}'],
            globalSetup: 'sandbox/for_browser_tests.ts',
            // Cameras, recorders and players run by the clock: they don't share the cores with the tests in Node.
            maxWorkers: Math.ceil(availableParallelism() / 2),
            sequence: { groupOrder: 1 },
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              provider: playwright({
                launchOptions: launchOptions('--autoplay-policy=no-user-gesture-required'),
                contextOptions: { permissions: ['notifications', 'microphone', 'camera'] },
              }),
              instances: [{ browser: 'chromium', viewport: { width: 360, height: 780 } }],
            },
          },
        },
        {
          extends: true,
          test: {
            name: 'e2e',
            environment: 'node',
            include: ['e2e/**/*.test.ts'],
            // Each file runs a browser and a sandbox: a few at a time, once the other tests have left the cores to them.
            maxWorkers: Math.ceil(availableParallelism() / 3),
            sequence: { groupOrder: 2 },
            testTimeout: 120_000,
          },
        },
      ],
    },
  }),
)
