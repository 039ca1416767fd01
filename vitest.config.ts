import { availableParallelism } from 'node:os'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findChromium } from './scripts/setup.mjs'
import vite from './vite.config.ts'

// *.test.ts runs in Node, *.browser.test.ts(x) in Chromium, e2e/ drives the built app from Node.
export default mergeConfig(
  vite,
  defineConfig({
    test: {
      // Players, microphones and the whole app need more than the usual second on a busy machine.
      expect: { poll: { timeout: 10_000 } },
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
            // Several tests wait for real servers, which a busy machine slows down.
            testTimeout: 20_000,
            hookTimeout: 20_000,
          },
        },
        {
          extends: true,
          test: {
            name: 'browser',
            include: ['src/**/*.browser.test.{ts,tsx}'],
            globalSetup: 'sandbox/for_browser_tests.ts',
            browser: {
              enabled: true,
              headless: true,
              screenshotFailures: false,
              provider: playwright({
                launchOptions: {
                  executablePath: findChromium(),
                  // A microphone that beeps and a camera with a moving picture, which nobody has to allow.
                  args: [
                    '--use-fake-device-for-media-stream',
                    '--use-fake-ui-for-media-stream',
                    '--autoplay-policy=no-user-gesture-required',
                  ],
                },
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
            maxWorkers: Math.ceil(availableParallelism() / 4),
            sequence: { groupOrder: 1 },
            testTimeout: 60_000,
            hookTimeout: 60_000,
          },
        },
      ],
    },
  }),
)
