import { appNavigator } from '../../../navigation/navigator'
import { audioTime } from '../../../utils/duration_labels'
import type { Quote } from '../../../widget/chat/chat_kinds'
import { Heart, VoiceDisc } from '../../../widget/chat/post_card'
import { EllipsisText } from '../../../widget/text/whole_texts'
import styles from './quote_capsule.module.css'

/** As a reader counts characters. */
const longestText = 12

function open({ text, atUserMap, audio }: Quote) {
  if (text) void appNavigator.push('/text', { title: '', text, atUserMap })
  else if (audio) void appNavigator.push('/audio', { audio })
}

/** Under a notice, the beginning of what was liked or of the comment that mentions somebody. A tap shows it whole. */
export function QuoteCapsule({ quote }: { quote: Quote }) {
  const { text, atUserMap, audio, isLiked } = quote
  const seconds = audio && audioTime(audio.duration)
  return (
    <div class={styles.place} data-liked={isLiked}>
      {seconds ? (
        <button aria-label={`查看语音，${seconds}秒`} onClick={() => open(quote)}>
          <span class={styles.voice}>
            <VoiceDisc size={16} />
            <span style={{ width: `${2 * seconds + 18}px` }}>{seconds}"</span>
            <Heart />
          </span>
        </button>
      ) : (
        text && (
          <button onClick={() => open(quote)}>
            <span class={styles.text}>
              <EllipsisText text={text} atUserMap={atUserMap} maxLines={1} maxLength={longestText} />
              {isLiked && <Heart />}
            </span>
          </button>
        )
      )}
    </div>
  )
}
