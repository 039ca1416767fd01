import type { ComponentChildren } from 'preact'
import { ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import type { SimpleUser } from '../../model/user'
import { Header } from '../avatars/header'
import { CustomIcon } from '../icons/custom_icon'
import { Glyph } from '../icons/glyph'
import { IconType } from '../icons/icon_type'
import { openProfile } from '../people/open_profile'
import { WithUserStatus } from '../status/user_status_banner'
import { RemarkText } from '../text/remark_text'
import { TimeLabel } from '../text/time_label'
import { FailedMark } from './chat_bubbles'
import styles from './chat_item_detail_info.module.css'
import type { DetailSubject } from './chat_item_detail_state'
import { isGroupNotice } from './chat_kinds'

interface InfoProps {
  createdAt: number
  isPost?: boolean
  isFailed?: boolean
}

function Info(props: InfoProps & { badge: ComponentChildren; title: ComponentChildren }) {
  return (
    <>
      {props.badge}
      <div class={styles.words} data-post={props.isPost}>
        <h2>{props.title}</h2>
        <p>
          <TimeLabel at={props.createdAt} />
          {props.isFailed && <FailedMark size={14} />}
        </p>
      </div>
    </>
  )
}

const PersonInfo = ({ user, ...info }: InfoProps & { user: SimpleUser }) => (
  <Info
    {...info}
    title={<RemarkText user={user} />}
    badge={
      <WithUserStatus user={user} side={15}>
        <Header avatar={user.avatarThumbnail} size={40} onTap={() => openProfile(user)} />
      </WithUserStatus>
    }
  />
)

export const SystemBadge = () => (
  <span class={styles.badge}>
    <Glyph name="bell" size={20} color="#fff" />
  </span>
)

export const GroupBadge = () => (
  <span class={styles.badge}>
    <CustomIcon
      iconType={IconType.GroupNoti}
      iconWidth={20}
      iconColor="#000"
      color2="#fff"
      color3="var(--accent)"
      strokeWidth={1.2}
    />
  </span>
)

/** Who wrote it, and when. */
export function DetailInfo({ subject }: { subject: DetailSubject }) {
  if (!('chatData' in subject)) {
    return <PersonInfo user={subject.media.user} createdAt={subject.media.createdAt} isPost />
  }
  const { chat, state } = subject.chatData
  const { chatType, sender, createdAt } = chat
  if (chatType === ChatType.System)
    return <Info badge={<SystemBadge />} title="系统消息" createdAt={createdAt} />
  if (isGroupNotice(chatType)) return <Info badge={<GroupBadge />} title="群系统消息" createdAt={createdAt} />
  return sender ? (
    <PersonInfo user={sender} createdAt={createdAt} isFailed={state === ChatDataState.Failed} />
  ) : null
}
