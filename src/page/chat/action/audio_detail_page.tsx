import { page, PageState } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { lightMode } from '../../../utils/system_bars'
import { AudioChatControl } from '../../../widget/audio/audio_chat_control'
import { ownColors } from '../../../widget/audio/voice_look'
import { CloseArea } from './viewer_parts'
import styles from './viewers.module.css'

class AudioDetailPageState extends PageState<ArgsOf<'/audio'>> {
  override initState = lightMode
}

/** A voice that is quoted elsewhere, over the blurred screen that quotes it. */
export const AudioDetailPage = page(AudioDetailPageState, ({ state }) => (
  <main class={styles.blur}>
    <CloseArea onTap={() => state.pop()} />
    <AudioChatControl
      audio={state.args.audio}
      audioId={`${state.args.audio.id}Audio`}
      isSender
      colors={ownColors}
      borderRadius="20px"
      widthByDuration
    />
  </main>
))
