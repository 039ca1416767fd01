import { page } from '../../../navigation/page_state'
import { DirectoryInfo } from '../../../utils/directory_info'
import { ActionPill } from '../../../widget/chat/action_pill'
import { EndList } from '../../../widget/chat/end_list'
import { writeVoice } from '../../../widget/chat/tts_sender_dialog'
import { CustomIconButton } from '../../../widget/icons/custom_icon_button'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { Loading, RobotBadge } from '../parts'
import styles from './ai_stand_in_chat_page.module.css'
import { AIStandInChatPageState } from './ai_stand_in_chat_page_state'
import { ChatRow, EndNotice, OpeningLine, WaitingBubble } from './chat_rows'
import type { Talk } from './talk'

interface Props {
  state: AIStandInChatPageState
}

export const AIStandInChatPage = page(AIStandInChatPageState, ({ state }) => {
  const { talk, isExpanded } = state
  return (
    <main class={styles.page}>
      <div class={styles.backdrop}>
        <CachedImage url={state.selectedImageLarge} />
      </div>
      <Bar state={state} />
      {talk ? <Messages state={state} talk={talk} /> : <Loading color="#fff" />}
      <div class={styles.nameRow}>
        <RobotBadge />
        <span class={styles.name}>{state.aiStandInName || '未命名'}</span>
        <button aria-expanded={isExpanded} onClick={() => (state.isExpanded = !isExpanded)}>
          {isExpanded ? '收起' : '展开'}
          <Glyph name={isExpanded ? 'chevronDown' : 'chevronUp'} size={20} />
        </button>
      </div>
      {talk && !talk.session.isOver ? <Actions state={state} /> : <div class={styles.foot} />}
    </main>
  )
})

const BarButton = ({ icon, label, onTap }: { icon: IconType; label: string; onTap: () => void }) => (
  <CustomIconButton
    iconType={icon}
    size={50}
    iconColor="#fff"
    strokeWidth={2.2}
    label={label}
    onPressed={onTap}
  />
)

const Bar = ({ state }: Props) => (
  <header class={styles.bar}>
    <BarButton icon={IconType.ArrowBack} label="返回" onTap={() => state.pop()} />
    <h1>
      <span class={styles.name}>{state.ownerName}</span>
      <small>的AI分身</small>
    </h1>
    {state.isLive && (
      <>
        <BarButton
          icon={state.isAutoPlay ? IconType.VolumeOn : IconType.VolumeOff}
          label={state.isAutoPlay ? '关闭自动播放' : '开启自动播放'}
          onTap={() => state.toggleAutoPlay()}
        />
        <BarButton icon={IconType.Menu} label="历史记录" onTap={() => state.toHistory()} />
      </>
    )}
  </header>
)

/** Both views are one keyed list: a bubble that stays on screen plays on, and one that leaves it stops. */
function Messages({ state, talk }: Props & { talk: Talk }) {
  const { isExpanded, descAudio, ownerName } = state
  const { chats } = talk.session
  return (
    <EndList handle={state.list} label="对话" class={isExpanded ? styles.expanded : styles.compact}>
      {descAudio && (isExpanded || chats.length === 0) && (
        <OpeningLine audio={descAudio} isOwn={!talk.isVisitor} />
      )}
      {(isExpanded ? chats : chats.slice(-1)).map(chat => (
        <ChatRow
          key={chat.id}
          id={chat.id}
          audio={chat.audio}
          isAtRight={talk.isAtRight(chat)}
          speaker={chat.isManually ? ownerName : undefined}
        />
      ))}
      {talk.isWaitingAudio && <WaitingBubble />}
      <EndNotice talk={talk} />
    </EndList>
  )
}

const Actions = ({ state }: Props) => (
  <ActionPill
    left={{
      icon: IconType.Close,
      iconColor: 'var(--error)',
      iconWidth: 15,
      label: '结束聊天',
      onTap: () => void state.manullyEndAIStandInSession(),
    }}
    right={{
      icon: IconType.Keyboard,
      label: '输入文字生成AI语音',
      onTap: () => void writeVoice({ draft: state.draft }, voice => state.addAIAudioChat(voice)),
    }}
    path={`${DirectoryInfo.normalChatPath}/pcm`}
    onVoice={recording => void state.draft.sendVoiceOrKeep(recording, voice => state.addAIAudioChat(voice))}
    onRecording={isRecording => isRecording && state.scrollToEnd()}
  />
)
