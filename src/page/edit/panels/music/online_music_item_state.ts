import { AudioPlugin } from '../../../../channel/audio_plugin'
import { deleteCachedCopy, download, localPath } from '../../../../manager/files/source_url'
import { type Music, MusicState } from '../../../../model/music'
import { state } from '../../../../navigation/page_state'
import { HttpErrorResponse } from '../../../../net/network'
import { AudioFftPlatformView } from '../../../../platform_view/media_views'
import { showErrorSnackBar } from '../../../../utils/message'

/** What a row knows of the panel that it stands in. */
export interface MusicList {
  readonly mounted: boolean
  /** The one row that is unfolded, or will be once its waveform is ready. */
  readonly selected: OnlineMusicItemState | undefined
  /** Also ends the sample that plays. */
  select(item: OnlineMusicItemState | undefined): void
  use(music: Music, cutStart: number): void
  redraw(): void
}

const failureText = '音乐下载失败'

async function musicState({ id, url, localPath: path }: Music): Promise<MusicState> {
  if (!(await localPath(url))) return MusicState.Cloud
  return (await AudioPlugin.checkFftDataAvailable(id, path)) ? MusicState.Prepared : MusicState.Downloaded
}

/** Carries one music from the storage to the phone, to the user's ear and into the video. */
export class OnlineMusicItemState {
  @state accessor currentState = MusicState.Cloud
  /** From 0 to 1, while that is known. */
  @state accessor downloadProgress: number | undefined
  /** Made at the first unfolding and kept, for it holds the start of the cut. */
  @state accessor fftView: AudioFftPlatformView | undefined

  private constructor(
    readonly music: Music,
    private readonly list: MusicList,
  ) {}

  static async of(music: Music, list: MusicList) {
    const item = new OnlineMusicItemState(music, list)
    item.currentState = await musicState(music)
    return item
  }

  get isSelected() {
    return this.list.mounted && this.list.selected === this
  }

  get isFold() {
    return !this.isSelected || this.currentState !== MusicState.Prepared
  }

  get canBeUsed() {
    return this.currentState === MusicState.Downloaded || this.currentState === MusicState.Prepared
  }

  redraw() {
    this.list.redraw()
  }

  async onTap() {
    this.list.select(this.isFold ? this : undefined)
    if (this.currentState === MusicState.Cloud) await this.#startDownload()
    else if (this.currentState === MusicState.Downloaded) await this.#makeWaveform(MusicState.GenCache)
    else if (!this.isFold) this.#unfold()
  }

  async onUse() {
    if (this.currentState === MusicState.Downloaded) return this.#makeWaveform(MusicState.PrepareUse)
    void AudioPlugin.stopSampleAudio()
    this.list.use(this.music, (await this.fftView?.cutStart()) ?? 0)
  }

  onWaveformReady() {
    const isToBeUsed = this.currentState === MusicState.PrepareUse
    this.currentState = isToBeUsed || this.isSelected ? MusicState.Prepared : MusicState.Downloaded
    if (isToBeUsed) void this.onUse()
    else if (this.isSelected) this.#unfold()
  }

  async #startDownload() {
    this.currentState = MusicState.Loading
    const { code } = await download(this.music.url, (received, total) => {
      if (total > 0) this.downloadProgress = received / total
    })
    this.downloadProgress = undefined
    if (code !== 0)
      this.#fail(code === HttpErrorResponse.network.code ? HttpErrorResponse.network.msg : failureText)
    else if (this.isSelected) await this.#makeWaveform(MusicState.GenCache)
    else this.currentState = MusicState.Downloaded
  }

  async #makeWaveform(meanwhile: MusicState) {
    const { id, localPath: path } = this.music
    this.currentState = meanwhile
    try {
      await AudioPlugin.startGenFftData(id, path)
    } catch {
      // It is no sound. Kept, it would never be fetched again.
      await deleteCachedCopy(this.music.url)
      this.#fail(failureText)
    }
  }

  #fail(text: string) {
    this.currentState = MusicState.Cloud
    showErrorSnackBar(text)
  }

  #unfold() {
    if (this.fftView) return void this.#play(this.fftView)
    const view = new AudioFftPlatformView(this.music.id, this.music.localPath, () => void this.#play(view))
    this.fftView = view
  }

  async #play(view: AudioFftPlatformView) {
    try {
      await view.initData()
      if (!this.isFold) await view.play()
    } catch {
      // Stopped or closed before it began.
    }
    // The row may have been folded while the file was read.
    if (this.list.selected?.isFold ?? true) void AudioPlugin.stopSampleAudio()
  }
}
