import type { AppNavigator } from './navigator'

/**
 * Keeps the browser's history as deep as the stack of screens, so that the phone's back button leaves one screen, or
 * calls off one that is still being fetched.
 * Going back in the history takes a moment; whatever changes meanwhile is caught up with afterwards.
 */
export function followBackButton(navigator: AppNavigator): () => void {
  let depth = depthOf(history.state)
  let isReturning = false

  const follow = () => {
    if (isReturning) return
    const wanted = navigator.depth
    while (depth < wanted) history.pushState({ depth: ++depth }, '')
    if (depth > wanted) {
      isReturning = true
      history.go(wanted - depth)
    }
  }
  const popped = (event: PopStateEvent) => {
    depth = depthOf(event.state)
    if (isReturning) isReturning = false
    else if (depth < navigator.depth) navigator.back()
    follow()
  }

  addEventListener('popstate', popped)
  const unwatch = navigator.watchOpenings(follow)
  follow()
  return () => {
    removeEventListener('popstate', popped)
    unwatch()
  }
}

function depthOf(state: unknown): number {
  return (state as { depth?: number } | null)?.depth ?? 0
}
