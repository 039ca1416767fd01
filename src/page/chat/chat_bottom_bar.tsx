import { appNavigator } from '../../navigation/navigator'
import { isRecording } from '../../manager/sound/silence'
import { DirectoryInfo } from '../../utils/directory_info'
import { ActionButton, ActionPill, type PillAction } from '../../widget/chat/action_pill'
import { writeText } from '../../widget/chat/text_sender'
import { CustomIcon } from '../../widget/icons/custom_icon'
import { Glyph } from '../../widget/icons/glyph'
import { IconType } from '../../widget/icons/icon_type'
import styles from './chat_bottom_bar.module.css'
import type { ChatPageState } from './chat_page_state'
import { draftOf, writeVoiceTo } from './conversation_draft'

interface BarProps {
  state: ChatPageState
}

/** What the user can do at the foot of a conversation. A running topic covers it, though not while somebody speaks. */
export function ChatBottomBar({ state }: BarProps) {
  const { bottomBar, topicMode } = state
  const isCovered = topicMode.isOn && !isRecording() && (bottomBar === 'actions' || bottomBar === 'service')
  const Bar = bars[bottomBar]
  return (
    <footer class={styles.footer}>
      <div class={styles.layer} inert={isCovered}>
        <Bar state={state} />
      </div>
      {isCovered && <TopicBar state={state} />}
    </footer>
  )
}

const pictureAction = (state: ChatPageState): PillAction => ({
  icon: IconType.Image,
  label: '发送图片',
  onTap: () => void state.toPhotoSelector(),
})

const ActionBar = ({ state }: BarProps) => (
  <ActionPill
    left={pictureAction(state)}
    right={{
      icon: IconType.Keyboard,
      label: '输入文字生成AI语音',
      onTap: () => void writeVoiceTo(state.session, voice => state.sendVoice(voice)),
    }}
    path={`${DirectoryInfo.normalChatPath}/pcm`}
    onVoice={voice => void state.sendVoice(voice)}
    onRecording={hasBegun => {
      if (hasBegun) void state.list?.jumpToEnd()
      else state.redraw()
    }}
  />
)

const ServiceBar = ({ state }: BarProps) => (
  <div class={styles.bar}>
    <button class={styles.pill} onClick={() => void appNavigator.push('/question')}>
      <Glyph name="help" size={20} />
      常见问题
    </button>
    <ActionButton
      icon={IconType.Text}
      label="输入文字"
      onTap={() => void writeText({ draft: draftOf(state.session) }, text => state.sendText(text))}
    />
    <ActionButton {...pictureAction(state)} />
  </div>
)

const DeleteBar = ({ state }: BarProps) => (
  <div class={styles.bar}>
    <button
      class={styles.delete}
      data-ready={state.selection.chatIds.length > 0}
      onClick={() => void state.deleteSelectedChats()}
    >
      <CustomIcon iconType={IconType.Delete} iconWidth={18} iconColor="currentColor" strokeWidth={2} />
      删除选中消息
    </button>
  </div>
)

const bars = { actions: ActionBar, service: ServiceBar, delete: DeleteBar, none: () => null }

const TopicBar = ({ state }: BarProps) => (
  <button class={styles.topic} onClick={() => void state.topicMode.join()}>
    <span class={styles.open}>
      <Glyph name="chevronUp" size={24} />
    </span>
    <span class={styles.topicIcon}>
      <CustomIcon iconType={IconType.Topic} iconWidth={14} iconColor="#fff" strokeWidth={1.5} />
    </span>
    话题模式
    <span class={styles.running}>进行中</span>
  </button>
)
