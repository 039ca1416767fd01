import { isField } from './keyboard'

/**
 * Takes the caret away when a field loses the focus. Chromium would keep it, unseen, also once the field is covered or
 * gone, and look for a new place for it in every frame. As hardly any text here can be selected, each search goes
 * through the whole document: a screen of 200 messages spent most of its time on that.
 */
export function dropLeftCarets() {
  document.body.addEventListener('focusout', ({ target, relatedTarget }) => {
    // A field stays the active element when it is the window that has lost the focus.
    const isLeft = isField(target) && target !== document.activeElement
    if (isLeft && !isField(relatedTarget)) getSelection()!.removeAllRanges()
  })
}
