/** A text that is being written, with its emoji as tokens, and the place where writing goes on. */
export class Draft {
  text = ''
  /** In code units. It outlasts the field's selection, which goes with the focus. */
  caret = 0

  /** Takes a change by the user. True when it has put an "@" before the caret. */
  edit(text: string, caret: number): boolean {
    const hasGrown = text.length > this.text.length
    this.text = text
    this.caret = caret
    return hasGrown && text[caret - 1] === '@'
  }

  set(text: string) {
    this.text = text
    this.caret = text.length
  }

  /** Puts a piece in, and the caret behind it. */
  insert(piece: string, at = this.caret) {
    this.text = this.text.slice(0, at) + piece + this.text.slice(at)
    this.caret = Math.min(at + piece.length, this.text.length)
  }

  /** A text that was confirmed is there again, unless another has been begun since. */
  takeBack(text: string) {
    if (!this.text) this.set(text)
  }
}

/** Sends what the user has confirmed. What nobody takes, for whatever reason, goes back to where it was written. */
export async function sendOrKeep<Written>(
  written: Written,
  send: (written: Written) => Promise<boolean>,
  takeBack: (written: Written) => void,
) {
  let isTaken = false
  try {
    isTaken = await send(written)
  } finally {
    if (!isTaken) takeBack(written)
  }
}
