import type { Audio } from '../../../model/audio'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import { OSSPutType } from '../../../model/enum/enums'
import { page } from '../../../navigation/page_state'
import { DirectoryInfo } from '../../../utils/directory_info'
import { showToast } from '../../../utils/message'
import { AudioChatControl } from '../../../widget/audio/audio_chat_control'
import { previewColors } from '../../../widget/audio/voice_look'
import { AppBar, Next, TextButton } from '../../../widget/bars'
import { ActionPill } from '../../../widget/chat/action_pill'
import { showTtsSenderDialog } from '../../../widget/chat/tts_sender_dialog'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { Glyph } from '../../../widget/icons/glyph'
import { IconType } from '../../../widget/icons/icon_type'
import { ConditionCard } from '../../../widget/status/condition_card'
import { AsrContentItem } from '../../../widget/text/whole_texts'
import styles from './edit_status_page.module.css'
import { EditStatusPageState } from './edit_status_page_state'
import { showStatusSelector } from './status_selector_dialog'

const statusIcon = { icon: IconType.Status, iconWidth: 22, strokeWidth: 1.6, color2: '#000', color3: '#fff' }

export const EditStatusPage = page(EditStatusPageState, ({ state }) => (
  <main class={styles.page}>
    <AppBar
      leading={<TextButton text="取消" onTap={() => state.pop()} />}
      leadingWidth={66}
      title="编辑状态"
      actions={<Next text="完成" onTap={() => void state.submit()} />}
      backgroundColor="var(--surface)"
    />
    <div class={styles.body}>
      <VoiceRow audio={state.audio} onRemove={() => state.removeVoice()} />
      <ConditionRow condition={state.condition} onRemove={() => (state.condition = '')} />
    </div>
    <ActionPill
      left={{ icon: IconType.Keyboard, label: '文字转语音', onTap: () => void typeVoice(state) }}
      right={{ ...statusIcon, label: '选择状态', onTap: () => void chooseCondition(state) }}
      path={`${DirectoryInfo.statusAudioPath}/pcm`}
      ossPutType={OSSPutType.UserStatusWithAudio}
      tip="松开添加  上滑取消"
      onRecording={isRecording => isRecording && AudioPlayerManager.stop()}
      onVoice={voice => state.setVoice(voice)}
    />
  </main>
))

async function typeVoice(state: EditStatusPageState) {
  AudioPlayerManager.stop()
  const voice = await showTtsSenderDialog({ draft: state.speech })
  if (voice) state.setVoice(voice)
}

async function chooseCondition(state: EditStatusPageState) {
  AudioPlayerManager.stop()
  const condition = await showStatusSelector(state.condition)
  if (condition) state.condition = condition
}

function VoiceRow({ audio, onRemove }: { audio?: Audio; onRemove: () => void }) {
  if (!audio)
    return (
      <button class={styles.noVoice} onClick={() => showToast('请使用下方按钮添加语音')}>
        语音
      </button>
    )
  return (
    <div>
      <div class={styles.removable}>
        <AudioChatControl audioId={audio.id} audio={audio} isSender colors={previewColors} widthByDuration />
        <RemoveButton label="移除语音" onTap={onRemove} />
      </div>
      <AsrContentItem text={audio.asrContent} />
    </div>
  )
}

const ConditionRow = ({ condition, onRemove }: { condition: string; onRemove: () => void }) =>
  condition ? (
    <div class={styles.removable}>
      <ConditionCard condition={condition} size="editor" />
      <RemoveButton label="移除状态" onTap={onRemove} />
    </div>
  ) : (
    <button class={styles.noCondition} onClick={() => showToast('请使用下方按钮添加状态')}>
      <CustomIcon
        iconType={IconType.Status}
        iconWidth={30}
        iconColor="currentColor"
        color2="currentColor"
        color3="#fff"
        strokeWidth={2}
      />
      状态
    </button>
  )

const RemoveButton = ({ label, onTap }: { label: string; onTap: () => void }) => (
  <button class={styles.remove} aria-label={label} onClick={onTap}>
    <Glyph name="close" size={14} />
  </button>
)
