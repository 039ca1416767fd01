import type { Page } from 'playwright-core'
import { type Figure, median, milliseconds, slowDown } from './figure'

/** Runs in the page: puts 300 icons on the screen and tells how long the frame with them took, in milliseconds. */
export async function drawIcons(): Promise<number> {
  const { h, render } = await import('preact')
  const { CustomIcon } = await import('../src/widget/icons/custom_icon')
  const { IconType } = await import('../src/widget/icons/icon_type')
  const types = Object.values(IconType)
  const paints = { iconWidth: 18, iconColor: '#000', color2: '#c4f516', color3: '#fff', strokeWidth: 1.5 }
  const screen = document.createElement('div')
  screen.style.cssText = 'position:fixed;inset:0;z-index:9999;display:flex;flex-wrap:wrap;background:#fff'
  document.body.replaceChildren(screen)
  const milliseconds = await new Promise<number>(resolve =>
    requestAnimationFrame(() => {
      const start = performance.now()
      const icons = Array.from({ length: 300 }, (_, i) =>
        h(CustomIcon, { iconType: types[i % types.length]!, ...paints }),
      )
      render(icons, screen)
      // The first task after this frame's layout and paint.
      const channel = new MessageChannel()
      channel.port1.onmessage = () => resolve(performance.now() - start)
      channel.port2.postMessage(0)
    }),
  )
  render(null, screen)
  screen.remove()
  return milliseconds
}

/** The page may show anything, as long as it comes from this repository's Vite server: it loads this module. */
export async function measureIcons(page: Page): Promise<Figure[]> {
  await slowDown(page)
  // As text, since a bundler would rewrite the import for Node.
  const load = `import(new URL('/bench/icons.ts', location.href))`
  const times: number[] = []
  while (times.length < 7) times.push(await page.evaluate(`${load}.then(bench => bench.drawIcons())`))
  return [
    {
      figure: '300 icons drawn',
      value: `${milliseconds(median(times))} (${milliseconds(times[0]!)} the first time)`,
      goal: 'at most 150 ms',
    },
  ]
}
