// The children of an editable element as a text with emoji tokens, and back. Offsets count that text's code units.
import { EmojiUtil, getEmojiStrs } from '../../model/emoji'
import styles from './text.module.css'

const leafText = (node: Node): string =>
  node instanceof Text ? node.data : node instanceof HTMLImageElement ? node.alt : ''

/** The text, and where in it the selection begins, if it does. `innerText` would lose the pictures. */
export function readField(field: Element): { text: string; caret?: number } {
  const { anchorNode, anchorOffset } = getSelection()!
  let text = ''
  let caret: number | undefined
  const endLine = () => {
    if (text && !text.endsWith('\n')) text += '\n'
  }
  const read = (node: Node) => {
    // Lines that a keyboard puts in as one text come wrapped.
    const isLine = node instanceof HTMLDivElement
    if (isLine) endLine()
    if (node === anchorNode) caret = text.length + (node instanceof Text ? anchorOffset : 0)
    text += node instanceof HTMLBRElement ? '\n' : leafText(node)
    for (let child = node.firstChild, count = 1; child; child = child.nextSibling, count++) {
      read(child)
      if (node === anchorNode && count === anchorOffset) caret = text.length
    }
    if (isLine) endLine()
  }
  read(field)
  // A last line break shows nothing: the browser adds one to hold an empty last line open.
  text = text.replace(/\n$/, '')
  return { text, caret: caret && Math.min(caret, text.length) }
}

/** Whether the field shows just this text, each emoji as its picture and nothing wrapped. */
export const shows = (field: Element, text: string): boolean =>
  readField(field).text === text &&
  2 * field.getElementsByTagName('img').length + 1 === getEmojiStrs(text).length &&
  !field.querySelector('div')

function nodeOf(piece: string): Node {
  const picture = EmojiUtil.emojiMap.get(piece)
  if (!picture) return new Text(piece)
  return Object.assign(new Image(), { className: styles.emoji, src: `/${picture}`, alt: piece })
}

const isNodeOf = (node: Node | undefined, piece: string | undefined) =>
  node instanceof HTMLImageElement
    ? node.alt === piece
    : node instanceof Text && node.data === piece && !EmojiUtil.emojiMap.has(piece)

/** Replaces only the nodes that differ: making 500 pictures anew takes several frames. */
export function writeText(field: Element, text: string) {
  // With an empty text node behind a picture, an input method leaves its first letter standing.
  const pieces = getEmojiStrs(text.endsWith('\n') ? `${text}\n` : text).filter(Boolean)
  const nodes = [...field.childNodes]
  let start = 0
  while (isNodeOf(nodes[start], pieces[start])) start++
  let following: Node | null = null
  while (Math.min(nodes.length, pieces.length) > start && isNodeOf(nodes.at(-1), pieces.at(-1))) {
    following = nodes.pop()!
    pieces.pop()
  }
  for (const node of nodes.slice(start)) node.remove()
  for (const piece of pieces.slice(start)) field.insertBefore(nodeOf(piece), following)
}

/** The character or picture before an offset, so that the range ends where the caret belongs. */
export function rangeBefore(field: Element, offset: number): Range {
  const range = new Range()
  range.setStart(field, 0)
  range.collapse(true)
  let rest = offset
  for (let node = field.firstChild; node && rest > 0; node = node.nextSibling) {
    const { length } = leafText(node)
    if (rest <= length && node instanceof Text) {
      range.setEnd(node, rest)
      range.setStart(node, rest - 1)
    } else if (rest <= length) range.selectNode(node)
    rest -= length
  }
  return range
}
