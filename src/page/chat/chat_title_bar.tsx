import { SessionType } from '../../model/enum/enums'
import type { Session } from '../../model/session'
import { HeaderPlayerView, RowChatGroupHeaders } from '../../widget/avatars/player_headers'
import { TextButton } from '../../widget/bars'
import { CustomIconButton } from '../../widget/icons/custom_icon_button'
import { IconType } from '../../widget/icons/icon_type'
import { RemarkText } from '../../widget/text/remark_text'
import type { ChatPageState } from './chat_page_state'
import styles from './chat_title_bar.module.css'
import { showStartTopicDialog } from './player/topic/start_topic_dialog'

/** The tone arm stands beside the record until the conversation is played. */
const playAngle = -Math.PI / 5
const icon = { iconColor: '#000', strokeWidth: 2.5, overlayColor: 'var(--shade)' }

export function ChatTitleBar({ state }: { state: ChatPageState }) {
  const { selection, session, topicMode } = state
  const name = (session.chatUser ?? session.chatGroup)?.displayName ?? ''
  return (
    <header class={styles.bar}>
      <div class={styles.leading}>
        {selection.isMultiple ? (
          <TextButton text="取消" onTap={() => selection.end()} />
        ) : (
          <CustomIconButton
            {...icon}
            iconType={IconType.ArrowBack}
            size={48}
            label="返回"
            onPressed={() => state.pop()}
          />
        )}
      </div>
      <button
        class={styles.title}
        aria-label={`播放对话：${name}`}
        disabled={selection.isMultiple}
        onClick={() => state.toPlayer()}
      >
        <SessionHeader session={session} />
      </button>
      {state.bottomBar === 'actions' && (
        <CustomIconButton
          {...icon}
          iconType={IconType.Topic}
          size={40}
          strokeWidth={2}
          label="话题"
          onPressed={() => void (topicMode.isOn ? topicMode.join() : showStartTopicDialog(topicMode))}
        />
      )}
      {!selection.isMultiple && (
        <CustomIconButton
          {...icon}
          iconType={IconType.Menu}
          size={50}
          label="聊天设置"
          onPressed={() => void state.toSettings()}
        />
      )}
    </header>
  )
}

function SessionHeader({ session: { sessionType, chatUser, chatGroup } }: { session: Session }) {
  if (sessionType === SessionType.Group && chatGroup)
    return (
      <RowChatGroupHeaders members={chatGroup.headerMembers} chatGroup={chatGroup} playAngle={playAngle} />
    )
  if (sessionType !== SessionType.User || !chatUser) return null
  return (
    <>
      <HeaderPlayerView user={chatUser} playAngle={playAngle} />
      <RemarkText user={chatUser} showNotFriendTip />
    </>
  )
}
