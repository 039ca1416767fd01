/**
 * Until the service worker has kept all files, a screen's code comes from the server, which drops it when it publishes
 * a new build. The page then loads that one: once, since afterwards the two agree.
 */
export function followNewBuilds() {
  addEventListener('vite:preloadError', () => void reloadIfOutdated().catch(() => {}))
}

async function reloadIfOutdated() {
  const script = document.querySelector('script[type=module]')!.getAttribute('src')!
  const published = await fetch('/', { cache: 'no-cache' })
  if (published.ok && !(await published.text()).includes(script)) location.reload()
}
