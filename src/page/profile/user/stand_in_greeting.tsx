import type { Audio } from '../../../model/audio'
import { AudioChatItem } from '../../../widget/audio/audio_chat_control'
import { ownColors } from '../../../widget/audio/voice_look'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { IconType } from '../../../widget/icons/icon_type'
import { QuoteMark } from './quote_mark'
import styles from './stand_in_greeting.module.css'

/** What somebody's AI stand-in says first. Without `onChat` it is the user's own. */
export const StandInGreeting = ({ audio, onChat }: { audio?: Audio; onChat?: () => void }) => (
  <section class={styles.card}>
    <div class={styles.head}>
      <h2>
        <QuoteMark />
        AI分身语音开场白
      </h2>
      {onChat && (
        <button onClick={onChat}>
          <CustomIcon
            iconType={IconType.Chat}
            iconWidth={14}
            iconColor="#fff"
            color2="#fff"
            color3="#000"
            strokeWidth={1.4}
          />
          开始聊天
        </button>
      )}
    </div>
    {audio && (
      <div class={styles.voice}>
        <AudioChatItem
          audioId={`${audio.id}chat`}
          audio={audio}
          isSender
          colors={ownColors}
          borderRadius="5px 20px 20px"
          playable
          isGenerating={false}
          isTimeout={false}
          isFailed={false}
        />
      </div>
    )}
  </section>
)
