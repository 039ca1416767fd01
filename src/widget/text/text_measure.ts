import { getEmojiStrs } from '../../model/emoji'
import { toUnits } from '../screen'
import styles from './text.module.css'

export interface TextStyle {
  /** In units. */
  fontSize: number
  isItalic?: boolean
}

/** An unseen paragraph, in which the browser breaks lines as it will on the screen. */
let ruler: HTMLElement | undefined

function measure(pieces: (string | Node)[], { fontSize, isItalic }: TextStyle, maxWidth: number): number {
  ruler ??= Object.assign(document.createElement('p'), { className: styles.ruler })
  if (!ruler.isConnected) document.body.append(ruler)
  Object.assign(ruler.style, {
    width: `${maxWidth}px`,
    fontSize: `${fontSize}px`,
    fontStyle: isItalic ? 'italic' : 'normal',
  })
  ruler.replaceChildren(...pieces)
  const { height } = ruler.getBoundingClientRect()
  ruler.replaceChildren()
  return toUnits(height)
}

/** How high a text is in lines of `maxWidth`, in units. Each call costs a layout: ask about few. */
export const calculateTextHeight = (text: string, style: TextStyle, maxWidth: number): number =>
  measure([text], style, maxWidth)

const emojiBox = () => Object.assign(document.createElement('span'), { className: styles.emoji })

/** The same for a text whose emoji are shown as pictures. */
export const calculateEmojiTextHeight = (text: string, style: TextStyle, maxWidth: number): number =>
  measure(
    getEmojiStrs(text).map((piece, index) => (index % 2 ? emojiBox() : piece)),
    style,
    maxWidth,
  )
