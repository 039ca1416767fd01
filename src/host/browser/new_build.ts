import type { Cancel } from '../../eventbus/event_bus'

/** What a build's page begins with. Its name changes with every build. */
export const ownScript = () => document.querySelector('script[type=module]')!.getAttribute('src')!

/** The screens that are open, from the bottom up. */
interface Screens {
  readonly open: readonly unknown[]
  watch(changed: () => void): Cancel
}

/**
 * Until the service worker has kept all files, a screen's code comes from the server. The page is loaded anew where that
 * alone brings it: when the server has published a new build and dropped the old one, and when the code couldn't be
 * fetched once, since Chromium before 156 then never asks for it again. That waits until the user is back on the first
 * screen and nothing `isUnderWay`.
 */
export function followNewBuilds(screens: Screens, isUnderWay = () => false) {
  let isOutdated = false
  const failures = new Set<string>()
  const reloadAtRest = () => {
    if (isOutdated && screens.open.length <= 1 && !isUnderWay()) location.reload()
  }
  const look = async (failure: string) => {
    const isRepeated = failures.has(failure)
    failures.add(failure)
    const published = await fetch('/', { cache: 'no-cache' })
    if (!published.ok) return
    if (!(await published.text()).includes(ownScript())) isOutdated = true
    else if (isRepeated && !sessionStorage.getItem(failure)) {
      // Once for each in a session: what is missing for good doesn't come by that.
      sessionStorage.setItem(failure, 'reloaded')
      isOutdated = true
    }
    reloadAtRest()
  }
  screens.watch(reloadAtRest)
  // Its payload is the error, which names the file.
  addEventListener('vite:preloadError', (event: Event & { payload?: Error }) => {
    void look(String(event.payload)).catch(() => {})
  })
}
