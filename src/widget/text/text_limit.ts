import { graphemesOf } from '../../model/graphemes'
import { withoutBlanks } from '../../utils/without_blanks'

/** What a limit counts: characters as a reader sees them, or UTF-16 code units, of which an emoji takes several. */
export type LimitUnit = 'characters' | 'codeUnits'

const lengthIn = (unit: LimitUnit, text: string) => (unit === 'codeUnits' ? text : graphemesOf(text)).length

/** The whole characters at the beginning of a text that fit into the limit. */
function cut(text: string, limit: number, unit: LimitUnit): string {
  let left = limit
  return graphemesOf(text)
    .filter(character => (left -= unit === 'codeUnits' ? character.length : 1) >= 0)
    .join('')
}

export interface Edit {
  text: string
  caret: number
}

export const dropBlanks = ({ text, caret }: Edit): Edit => ({
  text: withoutBlanks(text),
  caret: withoutBlanks(text.slice(0, caret)).length,
})

/**
 * An edit, as far as it fits. What was just put in before the caret gives way, so that typing into the middle of a
 * full field doesn't push its end out. A text that was too long `before` the edit loses its end.
 */
export function limitEdit(before: string, edit: Edit, limit: number, unit: LimitUnit): Edit {
  // Counting characters costs a keystroke time, and there are never more of them than code units.
  if (edit.text.length <= limit || lengthIn(unit, edit.text) <= limit) return edit
  const kept = edit.text.slice(edit.caret)
  if (lengthIn(unit, before) > limit || !before.endsWith(kept)) {
    const text = cut(edit.text, limit, unit)
    return { text, caret: Math.min(edit.caret, text.length) }
  }
  const head = cut(edit.text.slice(0, edit.caret), limit - lengthIn(unit, kept), unit)
  return { text: head + kept, caret: head.length }
}
