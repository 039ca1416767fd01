interface HeldButton {
  isHeld: boolean
  begin: () => void
  end: () => void
  /** What happens when the focus leaves meanwhile; the same as `end` unless given. */
  cancel?: () => void
}

/**
 * For a button that does something for as long as a finger holds it: so does the space bar. What can only click, such
 * as a screen reader, begins with one click and ends with the next.
 */
export function heldByKey({ isHeld, begin, end, cancel = end }: HeldButton) {
  /** The browser's own click would begin anew. */
  const onSpace = (act: (event: KeyboardEvent) => void) => (event: KeyboardEvent) => {
    if (event.key !== ' ') return
    event.preventDefault()
    act(event)
  }
  return {
    onKeyDown: onSpace(({ repeat }) => repeat || begin()),
    onKeyUp: onSpace(end),
    onBlur: cancel,
    onClick({ detail }: MouseEvent) {
      if (detail === 0) (isHeld ? end : begin)()
    },
  }
}
