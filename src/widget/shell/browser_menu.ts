/**
 * A held finger opens the app's own menus, or nothing. The browser's menu stays on links, and wherever text can be
 * selected.
 */
export function keepBrowserMenuAway() {
  addEventListener('contextmenu', event => {
    const target = event.target as Element
    if (getComputedStyle(target).userSelect === 'none' && !target.closest('a')) event.preventDefault()
  })
}
