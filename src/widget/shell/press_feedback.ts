const pressable = 'button, a, [role="button"], label'

/** What turns out to be a swipe or a drag is no press of the control that it began on. */
export const releasePress = (within: Element) =>
  within.querySelector('[data-pressed]')?.removeAttribute('data-pressed')

/**
 * Marks the control under the finger with `data-pressed` from the first touch on. Chromium applies `:active` only
 * when the finger lifts, which is too late to be felt.
 */
export function followPresses() {
  let pressed: Element | null | undefined
  const release = () => {
    pressed?.removeAttribute('data-pressed')
    pressed = undefined
  }
  addEventListener('pointerdown', event => {
    release()
    pressed = (event.target as Element).closest?.(pressable)
    pressed?.setAttribute('data-pressed', '')
  })
  for (const type of ['pointerup', 'pointercancel', 'scroll']) addEventListener(type, release, true)
}
