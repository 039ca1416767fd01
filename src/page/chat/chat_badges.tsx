import { Glyph, type GlyphName } from '../../widget/icons/glyph'
import styles from './chat_badges.module.css'
import type { UnreadTips } from './unread_tips'

/** The capsules over a conversation that lead to what the user hasn't seen. */
export const ChatBadges = ({ tips }: { tips: UnreadTips }) => (
  <>
    <Badge
      class={styles.unread}
      count={tips.unreadAboveCount}
      text="条新消息"
      glyph="doubleChevronUp"
      onTap={() => tips.toFirstUnread()}
    />
    <div class={styles.bottom}>
      <Badge
        class={styles.mentions}
        count={tips.unreadAtChats.length}
        text="条消息@你"
        glyph="doubleChevronUp"
        onTap={() => tips.toMention()}
      />
      <Badge
        class={styles.arrived}
        count={tips.newChats.length}
        text="条新消息"
        glyph="doubleChevronDown"
        onTap={() => tips.toNewChats()}
      />
    </div>
  </>
)

interface BadgeProps {
  class?: string
  count: number
  text: string
  glyph: GlyphName
  onTap: () => Promise<void>
}

const Badge = ({ class: place, count, text, glyph, onTap }: BadgeProps) =>
  count ? (
    <button class={place} onClick={() => void onTap()}>
      <Glyph name={glyph} size={18} />
      {`${count}${text}`}
    </button>
  ) : null
