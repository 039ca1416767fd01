import type { ComponentProps } from 'preact'
import { useRef } from 'preact/hooks'
import { isEnter } from '../shell/keyboard'
import styles from './limited_field.module.css'
import { dropBlanks, limitEdit, type LimitUnit } from './text_limit'

export interface LimitedFieldProps extends Pick<ComponentProps<'input'>, 'inputMode' | 'autocomplete'> {
  /** What a screen reader says. */
  label: string
  value: string
  onChange: (text: string) => void
  limit: number
  counts?: LimitUnit
  /** For a number or a code: a copied one would lose its end by them. */
  dropsBlanks?: boolean
  hint?: string
  /** With this, line breaks can be typed, and the field grows up to so many lines before it scrolls. */
  maxLines?: number
  /** For what isn't a sentence: the keyboard begins it with a small letter. */
  autocapitalize?: 'off'
  minLines?: number
  /** The keyboard's action key in a field of one line. */
  onDone?: () => void
  class?: string
}

type Field = HTMLInputElement | HTMLTextAreaElement

/**
 * A field that takes no more than its limit. `maxlength` won't do: it counts code units, and it stops the letters of
 * a pinyin composition, which are many more than the characters they become.
 */
export function LimitedField(props: LimitedFieldProps) {
  const { value, limit, counts = 'characters', dropsBlanks, maxLines, minLines = 1, onDone } = props
  /** The text before the present composition, while there is one. */
  const beforeComposition = useRef<string | undefined>(undefined)

  const take = (field: Field, before: string) => {
    const edit = { text: field.value, caret: field.selectionEnd ?? field.value.length }
    const { text, caret } = limitEdit(before, dropsBlanks ? dropBlanks(edit) : edit, limit, counts)
    if (text !== field.value) {
      field.value = text
      field.setSelectionRange(caret, caret)
    }
    props.onChange(text)
  }
  const shared = {
    class: `${styles.field} ${props.class ?? ''}`,
    'aria-label': props.label,
    placeholder: props.hint,
    autocapitalize: props.autocapitalize,
    autocomplete: props.autocomplete,
    inputMode: props.inputMode,
    value,
    onInput({ currentTarget: field }: { currentTarget: Field }) {
      if (beforeComposition.current === undefined) take(field, value)
      else props.onChange(field.value)
    },
    onCompositionStart: () => void (beforeComposition.current = value),
    onCompositionEnd({ currentTarget: field }: { currentTarget: Field }) {
      take(field, beforeComposition.current ?? value)
      beforeComposition.current = undefined
    },
  }
  if (maxLines)
    return <textarea {...shared} style={{ minHeight: `${minLines}lh`, maxHeight: `${maxLines}lh` }} />
  return (
    <input
      {...shared}
      enterKeyHint="done"
      onKeyDown={event => {
        if (!onDone || !isEnter(event)) return
        // Its end cuts what is too long.
        if (event.isComposing) event.currentTarget.blur()
        onDone()
      }}
    />
  )
}
