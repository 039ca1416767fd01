import type { ComponentChildren } from 'preact'
import type { ChatGroup } from '../../../model/chat_group'
import { NotificationType } from '../../../model/enum/enums'
import type { NotificationContent } from '../../../model/notification_content'
import { notificationPreview } from '../../../model/notification_preview'
import type { SimpleUser } from '../../../model/user'
import { Header } from '../../../widget/avatars/header'
import { Glyph } from '../../../widget/icons/glyph'
import { openProfile } from '../../../widget/people/open_profile'
import { RemarkText } from '../../../widget/text/remark_text'
import { TimeLabel } from '../../../widget/text/time_label'
import styles from './notification_list.module.css'
import type { NotificationRow } from './notification_list_page_state'

const avatarSize = 45
const shownInvitees = 5

const GroupName = ({ chatGroup }: { chatGroup: ChatGroup }) => (
  <span class={styles.group}>“{chatGroup.displayName}”</span>
)

const Invitees = ({ invitees }: { invitees: SimpleUser[] }) => (
  <span class={styles.invitees}>
    {invitees.slice(0, shownInvitees).map(({ id, avatarThumbnail }) => (
      <Header key={id} avatar={avatarThumbnail} size={20} borderColor="#fff" borderWidth={1} />
    ))}
    {invitees.length > shownInvitees && (
      <span class={styles.more}>
        <Glyph name="moreHoriz" size={14} />
      </span>
    )}
  </span>
)

/** Whom a notification comes from, unless it is the app's own robot, and what its second line says. */
function describe(
  { notification }: NotificationRow,
  content: NotificationContent,
): { sender?: SimpleUser; summary: ComponentChildren } {
  switch (content.type) {
    case NotificationType.FriendRequest:
      return { sender: content.requestUser, summary: content.description }
    case NotificationType.InviteChatGroupMembersRequest: {
      const { requestUser, invitees, chatGroup } = content
      return {
        sender: requestUser,
        summary: ['邀请', <Invitees invitees={invitees} />, '加入群聊', <GroupName chatGroup={chatGroup} />],
      }
    }
    case NotificationType.JoinChatGroupByQRCodeRequest:
      return {
        sender: content.requestUser,
        summary: ['申请加入群聊 ', <GroupName chatGroup={content.chatGroup} />],
      }
    case NotificationType.OfficialAnnouncement:
      return { sender: content.user, summary: content.description }
    default:
      return { summary: notificationPreview(notification) }
  }
}

/** One notification. The sender's picture opens their profile, and the rest of the row what it is about. */
export function NotificationItem({ row, onTap }: { row: NotificationRow; onTap: () => void }) {
  const { notification, content } = row
  const hideTailWhenShowDate = content?.type === NotificationType.FriendRequest
  const time = (
    <time>
      <TimeLabel at={notification.createdAt} hideTailWhenShowDate={hideTailWhenShowDate} />
    </time>
  )
  if (!content)
    return (
      <div class={styles.unsupported}>
        <span class={styles.errorSign}>
          <Glyph name="error" size={26} color="var(--accent)" />
        </span>
        <p>当前版本不支持查看该通知</p>
        {time}
      </div>
    )
  const { sender, summary } = describe(row, content)
  return (
    <>
      <button class={styles.row} onClick={onTap}>
        {!notification.isOpen && <span class={styles.dot} role="img" aria-label="未读" />}
        {!sender && (
          <img
            class={styles.avatar}
            src="/images/ic_robot_header.png"
            width={avatarSize}
            height={avatarSize}
            alt=""
          />
        )}
        <span class={styles.firstLine}>
          {sender ? <RemarkText user={sender} /> : 'AI语音机器人'}
          {time}
        </span>
        <span class={styles.summary}>{summary}</span>
      </button>
      {sender && (
        <span class={styles.avatar}>
          <Header
            avatar={sender.avatarThumbnail}
            size={avatarSize}
            label={`${sender.displayName}的头像`}
            onTap={() => openProfile(sender)}
          />
        </span>
      )}
    </>
  )
}
