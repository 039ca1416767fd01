import { AudioPlugin } from '../../../../channel/audio_plugin'
import { AudioEvent } from '../../../../eventbus/events'
import { DownloadTaskManager } from '../../../../manager/files/download_task_manager'
import { cachePath } from '../../../../manager/files/source_url'
import type { Music } from '../../../../model/music'
import { PageState, state } from '../../../../navigation/page_state'
import { runBusy } from '../../../../utils/run_busy'
import { EditConfig, type MusicEntry } from '../../edit_config'
import type { MusicSelectorProps } from '../../selector/panel_props'
import { type MusicList, OnlineMusicItemState } from './online_music_item_state'

const musicOf = ({ name, cover, url, duration }: MusicEntry): Music => ({
  id: DownloadTaskManager.genTaskId(),
  name,
  cover,
  url,
  duration,
  localPath: url && cachePath(url),
})

export class MusicSelectorState extends PageState<MusicSelectorProps> implements MusicList {
  @state accessor selectedIndex = 0
  /** Those of the music tab and those of the sound tab. */
  @state accessor lists: OnlineMusicItemState[][] = [[], []]
  @state accessor isLoading = false
  @state accessor selected: OnlineMusicItemState | undefined
  #isUsed = false

  override initState() {
    this.listen(AudioEvent, ({ data }) => {
      for (const item of this.lists.flat()) if (item.music.id === data.fft) item.onWaveformReady()
    })
    void this.loadMusics()
  }

  override dispose() {
    if (this.selected) void AudioPlugin.stopSampleAudio()
  }

  /** Fills the lists that are empty. Another keeps its rows, which may be waiting for something under their ids. */
  loadMusics() {
    return runBusy(this, 'isLoading', async () => {
      const { bgm, sound } = await EditConfig.readMusicConfigFile()
      const rowsOf = async (entries: MusicEntry[], index: number) =>
        this.lists[index]?.length
          ? this.lists[index]
          : Promise.all(entries.map(entry => OnlineMusicItemState.of(musicOf(entry), this)))
      this.lists = await Promise.all([bgm, sound].map(rowsOf))
    })
  }

  showTab(index: number) {
    this.select(undefined)
    this.selectedIndex = index
  }

  select(item: OnlineMusicItemState | undefined) {
    void AudioPlugin.stopSampleAudio()
    this.selected = item
  }

  use(music: Music, cutStart: number) {
    if (this.#isUsed || !this.mounted) return
    this.#isUsed = true
    this.args.onSelected(music, cutStart)
  }
}
