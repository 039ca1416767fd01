import { UserCache } from '../../cache/people/user_cache'
import { account } from '../../model/account'
import { mentionAllId, splitAtMentions } from '../../model/mentions'
import { User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import { EmojiText } from './emoji_text'
import { TextLink } from './text_links'
import styles from './text.module.css'

/** Mentioned user id to the name written after "@". */
export type AtUserMap = Map<string, string>

interface Mention {
  userId: string
  /** With the remark, where the signed-in user has given one. */
  tag: string
}

function readMention(atUserMap: AtUserMap, piece: string, hasRemarks = true): Mention | undefined {
  for (const [userId, name] of atUserMap) {
    if (piece === `@${name}`)
      return { userId, tag: `@${(hasRemarks && account.userRemarks.get(userId)) || name}` }
  }
  return undefined
}

/** The text as the signed-in user reads it: with remarks in place of the mentioned names. */
export const getContentDetailText = (atUserMap: AtUserMap, text: string): string =>
  splitAtMentions(atUserMap, text)
    .map((piece, index) => (index % 2 ? (readMention(atUserMap, piece)?.tag ?? piece) : piece))
    .join('')

async function openMention({ userId, tag }: Mention) {
  if (userId === mentionAllId) return
  const user = await UserCache.queryUser(userId)
  await appNavigator.push('/user_profile', { user: user ?? User.of({ id: userId, name: tag }) })
}

interface MentionTextProps {
  text: string
  atUserMap: AtUserMap
  /**
   * How mentions stand out: `underlined` and `plain` in a message or post, whose text is black; `green` in the detail
   * view; without it, as in recognised speech, everything is in the style of its surroundings.
   */
  look?: 'underlined' | 'plain' | 'green'
  transparentImage?: boolean
  /** False for a text that others will see. */
  hasRemarks?: boolean
}

/** A text with emoji and with mentions that open a profile. */
export const MentionText = ({ text, atUserMap, look, transparentImage, hasRemarks }: MentionTextProps) => (
  <span class={`${styles.text} ${look ? styles[look] : ''}`}>
    {splitAtMentions(atUserMap, text).map((piece, index) => {
      const mention = index % 2 ? readMention(atUserMap, piece, hasRemarks) : undefined
      if (!mention) {
        return (
          <span key={index}>
            <EmojiText text={piece} transparentImage={transparentImage} />
          </span>
        )
      }
      const tag = (
        <>
          @<span class={styles.name}>{mention.tag.slice(1)}</span>
        </>
      )
      return (
        <b key={index} class={styles.mention}>
          {mention.userId === mentionAllId ? (
            tag
          ) : (
            <TextLink onTap={() => void openMention(mention)}>{tag}</TextLink>
          )}
        </b>
      )
    })}
  </span>
)
