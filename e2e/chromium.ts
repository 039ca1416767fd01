import { findChromium } from '../scripts/setup.mjs'

/** The address bar's suggestions are pages of their own, which would cost each new phone seconds of work. */
const addressBar = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'AimEnabled', 'PreconnectToSearch']
/** Chromium takes one such list only, so ours repeats what we need of Playwright's. */
const unsteady = [
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsUpgrades',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
]

/** How tests start Chromium: with a microphone that beeps and a camera with a moving picture, which nobody has to allow. */
export const launchOptions = (...args: string[]) => ({
  executablePath: findChromium(),
  args: [
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    `--disable-features=${[...addressBar, ...unsteady].join()}`,
    ...args,
  ],
})
