import { SessionType } from '../../../model/enum/enums'
import type { Session } from '../../../model/session'
import { appNavigator } from '../../../navigation/navigator'
import { HeaderPlayerView, RowChatGroupHeaders } from '../../../widget/avatars/player_headers'
import { RemarkText } from '../../../widget/text/remark_text'
import styles from './chat_player_page.module.css'

interface SessionTitleProps {
  session: Session
  playAngle?: number
  showNotFriendTip?: boolean
}

/** Whom a conversation is with, as records on a player. A group's opens its members. */
export function SessionTitle({ session, playAngle, showNotFriendTip }: SessionTitleProps) {
  const { sessionType, chatUser, chatGroup } = session
  if (sessionType === SessionType.Group && chatGroup) {
    return (
      <button
        class={styles.members}
        onClick={() => void appNavigator.push('/chatGroupMembers', { chatGroup })}
      >
        <RowChatGroupHeaders members={chatGroup.headerMembers} chatGroup={chatGroup} playAngle={playAngle} />
      </button>
    )
  }
  if (sessionType !== SessionType.User || !chatUser) return <span class={styles.nobody} />
  return (
    <>
      <HeaderPlayerView user={chatUser} playAngle={playAngle} />
      <RemarkText user={chatUser} showNotFriendTip={showNotFriendTip} />
    </>
  )
}
