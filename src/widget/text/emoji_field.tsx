import { useLayoutEffect, useRef } from 'preact/hooks'
import { toUnits } from '../screen'
import type { Draft } from './draft'
import styles from './emoji_field.module.css'
import { rangeBefore, readField, shows, writeText } from './emoji_nodes'

interface EmojiFieldProps {
  /** What it shows. The field keeps the draft's caret up to date. */
  draft: Draft
  /** A change by the user, which the owner takes into the draft. */
  onEdit: (text: string, caret: number) => void
  hint: string
  /** It grows to so many lines, and scrolls from then on. */
  maxLines: number
  /** The field takes the focus when this turns true, and gives it up when it turns false. */
  wantsFocus: boolean
  isDisabled?: boolean
  onTap?: () => void
  class?: string
}

/** A text field that shows emoji as pictures. Its children are the browser's and `writeText`'s, never Preact's. */
export function EmojiField({ draft, onEdit, hint, maxLines, wantsFocus, ...props }: EmojiFieldProps) {
  const element = useRef<HTMLDivElement>(null)
  /** While an input method composes, rewriting the field would leave its letters standing: 你 becomes "nni你". */
  const isComposing = useRef(false)

  function showDraft() {
    const field = element.current!
    if (isComposing.current || shows(field, draft.text)) return
    writeText(field, draft.text)
    showCaret(field, draft.caret)
  }

  function takeInput() {
    const { text, caret = text.length } = readField(element.current!)
    if (text !== draft.text) onEdit(text, caret)
  }

  useLayoutEffect(showDraft)

  useLayoutEffect(() => {
    const field = element.current!
    if (!wantsFocus) field.blur()
    else if (!hasFocus(field)) {
      field.focus({ preventScroll: true })
      showCaret(field, draft.caret)
    }
  }, [wantsFocus])

  useLayoutEffect(() => {
    const field = element.current!
    const listening = new AbortController()
    const { signal } = listening
    const followCaret = () => {
      if (hasFocus(field)) draft.caret = readField(field).caret ?? draft.caret
    }
    const endComposition = () => {
      isComposing.current = false
      // No `input` follows.
      showDraft()
    }
    document.addEventListener('selectionchange', followCaret, { signal })
    field.addEventListener('compositionstart', () => (isComposing.current = true), { signal })
    field.addEventListener('compositionend', endComposition, { signal })
    field.addEventListener('blur', () => (isComposing.current = false), { signal })
    return () => listening.abort()
  }, [draft])

  return (
    <div
      ref={element}
      class={`${styles.field} ${props.class ?? ''}`}
      style={{ maxHeight: `${maxLines}lh` }}
      contentEditable={props.isDisabled ? false : 'plaintext-only'}
      spellcheck={false}
      role="textbox"
      aria-multiline
      aria-label={hint}
      aria-disabled={props.isDisabled}
      data-empty={!draft.text}
      onInput={takeInput}
      onClick={props.onTap}
    />
  )
}

const hasFocus = (field: Element) => document.activeElement === field

function showCaret(field: Element, caret: number) {
  const range = rangeBefore(field, caret)
  // Setting the selection would bring the focus, and the keyboard with it.
  if (hasFocus(field)) getSelection()!.collapse(range.endContainer, range.endOffset)
  const place = range.getBoundingClientRect()
  if (!place.height) return
  const top = toUnits(place.top - field.getBoundingClientRect().top) - field.clientTop
  field.scrollTop += Math.min(0, top) + Math.max(0, top + toUnits(place.height) - field.clientHeight)
}
