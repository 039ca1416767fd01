import { toUnits } from '../screen'

/** In pixels. The keyboard takes more than this from the page; an address bar or a row of suggestions takes less. */
const leastKeyboardHeight = 150

export const isField = (target: EventTarget | null) =>
  target instanceof Element && target.matches('input, textarea, [contenteditable]')

/**
 * A press of the keyboard's action key. Phones compose a Latin word until a blank follows, and the key counts meanwhile.
 * The Enter by which pinyin takes its own letters on a computer has the code 229.
 */
export const isEnter = ({ key, keyCode }: KeyboardEvent) => key === 'Enter' && keyCode !== 229

export function hideKeyboard() {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur()
}

/** For a click: at the touch's beginning, the page would change its size under the finger. */
export function hideKeyboardBesideField({ target }: Event) {
  if (!(target as Element).closest('label')) hideKeyboard()
}

/** The phone's back button closes the keyboard and leaves the focus where it is. */
export function blurWhenKeyboardCloses() {
  let height = innerHeight
  const resized = () => {
    if (innerHeight - height > leastKeyboardHeight) hideKeyboard()
    height = innerHeight
  }
  addEventListener('resize', resized)
  return () => removeEventListener('resize', resized)
}

/**
 * Gives the styles the height that the phone's keyboard takes from the page, as `--keyboard`: for what stays in its
 * place and is covered.
 */
export function followKeyboard() {
  // A computer's window is made smaller by hand.
  if (!navigator.maxTouchPoints) return
  let [width, height] = [innerWidth, innerHeight]
  addEventListener('resize', () => {
    if (innerWidth !== width || !isField(document.activeElement)) [width, height] = [innerWidth, innerHeight]
    height = Math.max(height, innerHeight)
    const taken = height - innerHeight
    const keyboard = taken > leastKeyboardHeight ? toUnits(taken) : 0
    document.documentElement.style.setProperty('--keyboard', `${keyboard}px`)
  })
}
