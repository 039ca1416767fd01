import { EmojiUtil } from '../model/emoji'
import { graphemesIn } from '../model/graphemes'
import { StatusUtil } from '../model/status_util'

const tokens = new Set([...EmojiUtil.emojiMap.keys(), ...StatusUtil.statusImages.keys()])
const anyToken = new RegExp(`(${[...tokens].map(token => token.replace(/[[\]]/g, '\\$&')).join('|')})`)

/**
 * Cuts a text so that each emoji or condition, as "[哈哈]", is a piece of its own; the pieces at odd places are these.
 */
export const subStrings = (text: string): string[] => text.split(anyToken)

/** How many characters a reader counts: one for each emoji or condition. */
export const visibleLength = (text: string): number =>
  subStrings(text).reduce((length, piece, index) => length + (index % 2 ? 1 : piece.length), 0)

/** The first `count` characters as a reader counts them; no emoji or condition is cut. */
export function getSubEmojiText(text: string, count: number): string {
  let rest = count
  let taken = ''
  for (const [index, piece] of subStrings(text).entries()) {
    const length = index % 2 ? 1 : piece.length
    if (length > rest) return index % 2 ? taken : taken + firstUnits(piece, rest)
    taken += piece
    rest -= length
  }
  return taken
}

/** Two code units of different characters: so most texts are cut without the segmenter. */
const areApart = /^[^\p{Mark}\p{Format}\p{Surrogate}]{2}$/u

/** A character of several code units that would be cut, as a flag or a family, is left out. */
function firstUnits(text: string, count: number): string {
  const isWhole = areApart.test(text.slice(count - 1, count + 1))
  return text.slice(0, isWhole ? count : graphemesIn(text).containing(count)?.index)
}

/** A text of more than `maxLength` visible characters, cut there. */
export const shortened = (text: string, maxLength: number): string =>
  visibleLength(text) > maxLength ? `${getSubEmojiText(text, maxLength)}...` : text

/** Cuts a text so that each run in brackets is a piece of its own. */
export const splitText = (text: string): string[] =>
  text.split(/(（.*?）|\[.*?\]|\(.*?\))/).filter(piece => piece !== '')
