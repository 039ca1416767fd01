import { EmojiUtil } from '../../model/emoji'
import { subStrings } from '../../utils/emoji_text'
import styles from './text.module.css'

interface EmojiTextProps {
  text: string
  /** Keeps the room of the pictures, without showing them. */
  transparentImage?: boolean
}

/** A text whose emoji are pictures as high as its lines. */
export const EmojiText = ({ text, transparentImage }: EmojiTextProps) => (
  <>
    {subStrings(text).map((piece, index) => {
      const picture = index % 2 ? EmojiUtil.emojiMap.get(piece) : undefined
      if (!picture) return piece
      return <img class={styles.emoji} data-hidden={transparentImage} src={`/${picture}`} alt={piece} />
    })}
  </>
)
