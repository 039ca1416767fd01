import type { AppNavigator } from './navigator'

/**
 * Keeps the browser's history as deep as the stack of screens, so that the phone's back button leaves one screen, or
 * calls off one that is still being fetched.
 * Going through the history takes a moment; whatever changes meanwhile is caught up with afterwards.
 * An entry that is added between a press of the button and the next tap makes Chromium pass over all of them, and the
 * next press closes the app. Until that tap only those are used that lie ahead, as the one just left does.
 */
export function followBackButton(navigator: AppNavigator): () => void {
  let depth = depthOf(history.state)
  let deepest = depth
  let isTravelling = false
  let mayAdd = true

  const follow = () => {
    if (isTravelling) return
    const wanted = navigator.depth
    if (depth < wanted && mayAdd) {
      while (depth < wanted) history.pushState({ depth: ++depth }, '')
      deepest = depth
    }
    const reachable = Math.min(wanted, deepest)
    if (depth === reachable) return
    isTravelling = true
    history.go(reachable - depth)
  }
  const popped = (event: PopStateEvent) => {
    depth = depthOf(event.state)
    if (isTravelling) isTravelling = false
    else {
      mayAdd = false
      if (depth < navigator.depth) navigator.back()
    }
    follow()
  }
  const tapped = () => {
    mayAdd = true
    follow()
  }

  addEventListener('popstate', popped)
  addEventListener('click', tapped, true)
  const unwatch = navigator.watchOpenings(follow)
  follow()
  return () => {
    removeEventListener('popstate', popped)
    removeEventListener('click', tapped, true)
    unwatch()
  }
}

function depthOf(state: unknown): number {
  return (state as { depth?: number } | null)?.depth ?? 0
}
