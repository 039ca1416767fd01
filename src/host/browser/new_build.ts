import type { Cancel } from '../../eventbus/event_bus'

/** What a build's page begins with. Its name changes with every build. */
export const ownScript = () => document.querySelector('script[type=module]')!.getAttribute('src')!

/** The screens that are open, from the bottom up. */
interface Screens {
  readonly open: readonly unknown[]
  watch(changed: () => void): Cancel
}

/**
 * Until the service worker has kept all files, a screen's code comes from the server, which drops it when it publishes
 * a new build. The page then loads that one: once, since afterwards the two agree. It waits until the user is back on
 * the first screen, and so in the midst of nothing.
 */
export function followNewBuilds(screens: Screens) {
  let isOutdated = false
  const reloadAtRest = () => {
    if (isOutdated && screens.open.length <= 1) location.reload()
  }
  const look = async () => {
    const published = await fetch('/', { cache: 'no-cache' })
    isOutdated ||= published.ok && !(await published.text()).includes(ownScript())
    reloadAtRest()
  }
  screens.watch(reloadAtRest)
  addEventListener('vite:preloadError', () => void look().catch(() => {}))
}
