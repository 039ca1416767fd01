import { AudioPlugin } from '../../../channel/audio_plugin'
import { eventBus } from '../../../eventbus/event_bus'
import { OnSelectLocalAudioEvent } from '../../../eventbus/events'
import { integer, JsonRecord, text } from '../../../model/json'
import { page, PageState, state } from '../../../navigation/page_state'
import { AudioIconPainter } from '../../../widget/audio/audio_icon_painter'
import { SpeakerPill } from '../../../widget/speaker/speaker_views'
import { EmptyView } from '../../../widget/state_views'
import { Frame, Waiting } from '../../../widget/frame'
import styles from './import.module.css'

/** A sound file of the user's. The phone has written its size and date as they are shown. */
class AndroidLocalAudio extends JsonRecord {
  id = 0
  path = ''
  name = ''
  size = ''
  duration = 0
  time = ''

  static override fields = this.table<AndroidLocalAudio>({
    id: integer(),
    path: text(),
    name: text(),
    size: text(),
    duration: integer(),
    time: text(),
  })
}

class AndroidLocalAudioListPageState extends PageState {
  @state accessor audios: AndroidLocalAudio[] | undefined = undefined

  override initState() {
    // At once: the phone's file chooser opens only shortly after a tap.
    void this.#load()
    // The conversion says so itself if this fails.
    AudioPlugin.prepareConversions().catch(() => {})
  }

  choose({ path }: AndroidLocalAudio) {
    if (!this.mounted) return
    this.pop()
    eventBus.fire(new OnSelectLocalAudioEvent(path))
  }

  async #load() {
    try {
      this.audios = (await AudioPlugin.localAudios()).map(entry => AndroidLocalAudio.fromJson(entry))
    } finally {
      this.audios ??= []
    }
  }
}

export const AndroidLocalAudioListPage = page(AndroidLocalAudioListPageState, ({ state: list }) => (
  <Frame title="选择音频" onBack={() => list.pop()}>
    {!list.audios && <Waiting />}
    {list.audios?.length === 0 && <EmptyView text="没有找到本地音频" />}
    {list.audios?.map(audio => (
      <div key={audio.path} class={styles.file} role="group" aria-label={audio.name}>
        <span class={styles.tile}>
          <AudioIconPainter color="#000" width={18} />
        </span>
        <div>
          <p>{audio.name}</p>
          <p class={styles.facts}>{`${audio.time}    ${audio.size}`}</p>
        </div>
        <SpeakerPill text="选择" onTap={() => list.choose(audio)} />
      </div>
    ))}
  </Frame>
))
