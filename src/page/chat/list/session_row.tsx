import { Component } from 'preact'
import { SessionType } from '../../../model/enum/enums'
import type { Session } from '../../../model/session'
import { ChatGroupHeaders } from '../../../widget/avatars/chat_group_headers'
import { ChatTitle } from '../../../widget/avatars/chat_headers'
import { Header } from '../../../widget/avatars/header'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { SwipeRow } from '../../../widget/lists/swipe_row'
import { openProfile } from '../../../widget/people/open_profile'
import { shortCount } from '../../../widget/short_count'
import { WithUserStatus } from '../../../widget/status/user_status_banner'
import { TimeLabel } from '../../../widget/text/time_label'
import { EllipsisText } from '../../../widget/text/whole_texts'
import type { MessageListPageState } from './message_list_page_state'
import styles from './session_row.module.css'

const nameOf = ({ sessionType, chatUser, chatGroup }: Session) =>
  sessionType === SessionType.Notification ? '通知' : ((chatUser ?? chatGroup)?.displayName ?? '消息')

interface SessionRowProps {
  session: Session
  isPinned: boolean
  isMuted: boolean
  list: MessageListPageState
}

/** A conversation, or all notifications, with its two actions. Whatever changes in it comes with a new record. */
export class SessionRow extends Component<SessionRowProps> {
  override shouldComponentUpdate({ session, isPinned, isMuted }: SessionRowProps) {
    const { props } = this
    return session !== props.session || isPinned !== props.isPinned || isMuted !== props.isMuted
  }

  override render({ session, isPinned, isMuted, list }: SessionRowProps) {
    return (
      <SwipeRow
        label={nameOf(session)}
        paneWidth={150}
        fades
        actions={[
          { text: '未读', color: 'var(--accent-text)', onTap: () => void list.onMarkAsUnread(session) },
          { text: '设置', color: '#6aa800', onTap: () => void list.showSettings(session) },
        ]}
      >
        <div class={styles.row} data-pinned={isPinned}>
          <span class={styles.picture}>
            <SessionPicture session={session} />
          </span>
          <button class={styles.open} onClick={() => list.toChatPage(session)}>
            <ChatTitle session={session} />
            <time class={styles.time}>
              <TimeLabel at={session.updatedAt} hideTailWhenShowDate />
            </time>
            <span class={styles.preview}>
              <EllipsisText text={session.latestMsg} maxLines={1} prefix={<em>{session.tips}</em>} />
            </span>
            <UnreadMark count={session.unreadMsgNum} isMuted={isMuted} />
          </button>
        </div>
      </SwipeRow>
    )
  }
}

function SessionPicture({ session }: { session: Session }) {
  const { sessionType, chatUser, chatGroup } = session
  if (chatGroup) return <ChatGroupHeaders members={chatGroup.headerMembers} />
  if (chatUser)
    return (
      <WithUserStatus user={chatUser} side={16}>
        <Header avatar={chatUser.avatarThumbnail} size={50} onTap={() => openProfile(chatUser)} />
      </WithUserStatus>
    )
  if (sessionType !== SessionType.Notification) return <span class={styles.disc} />
  return (
    <span class={styles.bell}>
      <CustomIcon iconType={IconType.Notification} iconWidth={24} iconColor="#000" strokeWidth={1.2} />
    </span>
  )
}

function UnreadMark({ count, isMuted }: { count: number; isMuted: boolean }) {
  if (isMuted)
    return (
      <span class={styles.muted}>
        <span role="img" aria-label="免打扰">
          <Glyph name="bellOff" size={14} />
        </span>
        {count > 0 && <span class={styles.quietCount}>{count}条消息</span>}
      </span>
    )
  if (!count) return null
  return (
    <span class={styles.count} role="img" aria-label={`${count}条未读`}>
      {shortCount(count)}
    </span>
  )
}
