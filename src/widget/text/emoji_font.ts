/**
 * The first emoji on the screen waits for its font, which is larger than all that the app loads. Draws one unseen, as a
 * message would.
 */
export function loadEmojiFont() {
  const sample = Object.assign(document.createElement('p'), { textContent: '👌' })
  sample.style.cssText = 'position: absolute; font-size: 18px; font-weight: var(--medium); visibility: hidden'
  document.body.append(sample)
  sample.getBoundingClientRect()
  sample.remove()
}
