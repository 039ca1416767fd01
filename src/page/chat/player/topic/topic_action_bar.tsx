import { DirectoryInfo } from '../../../../utils/directory_info'
import { AudioIconPainter } from '../../../../widget/audio/audio_icon_painter'
import { VoiceRecorder } from '../../../../widget/chat/action_pill'
import { CustomIcon } from '../../../../widget/icons/custom_icon'
import { IconType } from '../../../../widget/icons/icon_type'
import { PlayButton, VolumeButton } from '../../../../widget/player/player_buttons'
import styles from './topic_action_bar.module.css'
import type { TopicPlayerPageState } from './topic_player_page_state'

const icon = { iconColor: '#000', color2: 'var(--ground)', iconWidth: 18, strokeWidth: 2.2 }

export function TopicActionBar({ state }: { state: TopicPlayerPageState }) {
  const { player, showRecord } = state
  return (
    <footer class={styles.bar} data-over={!state.isOnTopicMode}>
      <VolumeButton player={player} {...icon} />
      <button class={styles.live} aria-label="输入文字生成AI语音" onClick={() => void state.writeVoice()}>
        <CustomIcon {...icon} iconType={IconType.Keyboard} />
      </button>
      <PlayButton player={player} class={styles.play} inert={showRecord} />
      <button
        class={styles.live}
        aria-label="录音"
        aria-expanded={showRecord}
        onClick={() => state.toggleRecord()}
      >
        <AudioIconPainter color={showRecord ? 'var(--purple)' : '#000'} width={22} isPlaying={false} />
      </button>
      <button class={styles.live} aria-label="更多" onClick={() => void state.showMenu()}>
        <CustomIcon {...icon} iconType={IconType.More} />
      </button>
      {/* Stays when it's closed, so that it can record at once. */}
      <div class={styles.record} data-open={showRecord}>
        <VoiceRecorder
          path={`${DirectoryInfo.normalChatPath}/pcm`}
          colors={['var(--purple)', '#bda2fd', 'var(--purple-light)']}
          loadingColor="var(--purple)"
          onRecording={hasBegun => state.didRecord(hasBegun)}
          onVoice={voice => void state.speak(voice)}
        />
      </div>
    </footer>
  )
}
