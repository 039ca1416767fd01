import type { ChatGroup } from '../../model/chat_group'
import type { SimpleUser } from '../../model/user'
import { shortCount } from '../short_count'
import styles from './avatars.module.css'
import { Header } from './header'
import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import { RemarkText } from '../text/remark_text'

/** The tone arm over a record; its pivot is the upper left corner. The angle is in radians. */
const PlayLine = ({ size, angle }: { size: number; angle: number }) => (
  <span class={styles.playLine} style={{ transform: `rotate(${angle}rad)` }}>
    <CustomIcon iconType={IconType.PlayLine} iconWidth={size} iconColor="#fff" strokeWidth={1.2} />
  </span>
)

interface HeaderPlayerViewProps {
  user: SimpleUser
  borderWidth?: number
  iconWidth?: number
  playAngle?: number
  showPlayLine?: boolean
}

/** Somebody's picture as the label of a record that is being played. */
export const HeaderPlayerView = ({
  user,
  borderWidth = 6,
  iconWidth = 25,
  playAngle = 0,
  showPlayLine = true,
}: HeaderPlayerViewProps) => (
  <span class={styles.player}>
    <span class={styles.record} style={{ padding: `${borderWidth}px` }}>
      <Header avatar={user.avatarThumbnail} size={iconWidth} borderColor="#f8faf64d" />
    </span>
    {showPlayLine && <PlayLine size={iconWidth + 2 * borderWidth} angle={playAngle} />}
  </span>
)

interface MediaPlayerViewProps {
  angle?: number
  borderWidth?: number
  iconWidth?: number
}

/** The sign of the posts as the label of a record. */
export const MediaPlayerView = ({ angle = 0, borderWidth = 8, iconWidth = 24 }: MediaPlayerViewProps) => (
  <span class={styles.player}>
    <span class={styles.record} style={{ padding: `${borderWidth}px` }}>
      <span class={styles.posts}>
        <CustomIcon
          iconType={IconType.WLog}
          iconWidth={iconWidth - 2}
          iconColor="#000"
          color2="var(--accent)"
          color3="#fff"
          strokeWidth={1.2}
        />
      </span>
    </span>
    <span class={styles.ring} style={{ width: `${1.2 * iconWidth}px`, height: `${1.2 * iconWidth}px` }} />
    <PlayLine size={iconWidth + 2 * borderWidth} angle={angle} />
  </span>
)

const maxShown = 4

interface RowChatGroupHeadersProps {
  members: SimpleUser[]
  chatGroup: ChatGroup
  playAngle?: number
}

/** The records of a group's first members, how many more there are, and its name. */
export function RowChatGroupHeaders({ members, chatGroup, playAngle }: RowChatGroupHeadersProps) {
  const more = members.length - maxShown
  return (
    <span class={styles.row}>
      {members.slice(0, maxShown).map((member, index) => (
        <HeaderPlayerView key={member.id} user={member} playAngle={playAngle} showPlayLine={index === 0} />
      ))}
      {more > 0 && (
        <span class={styles.more}>
          {shortCount(more)}
          <small>+</small>
        </span>
      )}
      <RemarkText chatGroup={chatGroup} />
    </span>
  )
}
