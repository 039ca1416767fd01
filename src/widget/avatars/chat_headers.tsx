import { SessionType } from '../../model/enum/enums'
import type { Session } from '../../model/session'
import styles from './avatars.module.css'
import { ChatGroupHeaders } from './chat_group_headers'
import { Header } from './header'
import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import { RemarkText } from '../text/remark_text'
import { EllipsisText } from '../text/whole_texts'

/** The picture of a conversation. */
export function ChatHeader({ session }: { session: Session }) {
  const { sessionType, chatUser, chatGroup } = session
  if (sessionType === SessionType.User) return <Header avatar={chatUser?.avatarThumbnail ?? ''} size={45} />
  if (sessionType === SessionType.Group) return <ChatGroupHeaders members={chatGroup?.headerMembers ?? []} />
  if (sessionType !== SessionType.Notification) return null
  return (
    <span class={styles.notification}>
      <CustomIcon
        iconType={IconType.Notification}
        iconWidth={20}
        iconColor="var(--accent)"
        strokeWidth={1.2}
      />
    </span>
  )
}

export const ChatTitle = ({ session }: { session: Session }) => (
  <span class={styles.chatTitle}>{titleOf(session)}</span>
)

function titleOf({ sessionType, chatUser, chatGroup }: Session) {
  if (sessionType === SessionType.User) return <RemarkText user={chatUser} />
  if (sessionType === SessionType.Group) return <RemarkText chatGroup={chatGroup} />
  return sessionType === SessionType.Notification ? '通知' : '当前版本不支持显示该消息'
}

/** The beginning of a conversation's latest message. */
export const ChatBody = ({ session }: { session: Session }) => (
  <span class={styles.chatBody}>
    <EllipsisText text={session.latestMsg} maxLines={1} maxLength={12} />
  </span>
)
