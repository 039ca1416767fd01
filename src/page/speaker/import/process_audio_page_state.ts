import { AudioPlugin } from '../../../channel/audio_plugin'
import { phone } from '../../../channel/phone'
import { extractWaveform } from '../../../channel/waveform'
import { AudioPlayEndEvent, AudioPositionChangedEvent } from '../../../eventbus/events'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import { Recognition } from '../../../manager/sound/recognition'
import { OSSPutType } from '../../../model/enum/enums'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { Network } from '../../../net/network'
import { DirectoryInfo } from '../../../utils/directory_info'
import { showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { type Handle, moveHandle, objectionTo, firstTrim } from './trim'

const cutFailed = '语音剪裁失败'

/** Turns one of the user's files into a clip: converts it, lets him trim it and listen, and has it recognised. */
export class ProcessAudioPageState extends PageState<ArgsOf<'/processAudioList'>> {
  /** Of no length until the file has been converted. */
  @state accessor trim = firstTrim(0)
  /** The loudness of each bar. */
  @state accessor samples: number[] = []
  /** How far the preview has come in the whole sound, from 0 to 1. */
  @state accessor progress = 0
  @state accessor isCuttingPreview = false
  @state accessor isBusy = false

  /** Names the playback of the part as it is trimmed now; empty until that has been cut. */
  #previewId = ''
  #hasMp3 = Promise.resolve(false)
  readonly #previewPath = `${DirectoryInfo.speakerTrainPath}/preview.mp3`
  readonly #recognition = new Recognition(this)

  override initState() {
    this.listen(AudioPositionChangedEvent, ({ audioId, position }) => {
      if (this.isPlaying && audioId === this.#previewId)
        this.progress = (this.trim.start + position) / this.trim.duration
    })
    this.listen(AudioPlayEndEvent, ({ audioId }) => {
      if (audioId === this.#previewId) this.#stop()
    })
    void this.loadAudio()
  }

  override dispose() {
    this.#stop()
  }

  get isPlaying(): boolean {
    return AudioPlayerManager.isPlayAudio(this.#previewId)
  }

  get #mp3Path(): string {
    return `${this.args.pcmPath}.mp3`
  }

  async loadAudio() {
    // Without a network the converter itself may be missing.
    const bytes = await this.#convert().catch(() => 0)
    if (!this.mounted) return
    if (bytes) this.trim = firstTrim(bytes)
    else {
      showToast('处理音频出错')
      this.pop()
    }
  }

  /** The bars are flat until the sound has been read. */
  async loadWaveform(bars: number) {
    this.samples = Array.from({ length: bars }, () => 0)
    // Cutting writes the file anew while it is still being read, and then nobody looks at the bars any more.
    this.samples = await extractWaveform(this.args.pcmPath, bars).catch(() => this.samples)
  }

  /** A handle has been touched: what was cut for listening won't be the part any more. */
  dropPreview() {
    this.#stop()
    this.#previewId = ''
  }

  /** By microseconds. */
  move(handle: Handle, by: number) {
    if (this.isBusy) return
    this.dropPreview()
    this.trim = moveHandle(this.trim, handle, by)
  }

  async togglePreview() {
    if (this.isPlaying) return this.#stop()
    if (!this.#previewId) await runBusy(this, 'isCuttingPreview', () => this.#cutPreview())
    // Another screen may have been opened while it was cut.
    if (!this.#previewId || !this.isInFront) return
    AudioPlayerManager.play(this.#previewId, this.#previewPath)
    this.redraw()
  }

  async startCutAndUpload() {
    if (this.isBusy) return
    const objection = objectionTo(this.trim)
    if (objection) return showToast(objection)
    if (!Network.isNetworkAvailable()) return showToast('似乎与网络断开了连接')
    await runBusy(this, 'isBusy', async () => {
      const { audioPath, pcmPath, language } = this.args
      const { start, end } = this.trim
      this.#recognition.drop()
      const path = await AudioPlugin.cutAudioToChatPcm(audioPath, pcmPath, end, start).catch(() => '')
      if (!this.mounted) return
      if (!path) return showToast(cutFailed)
      const ossPutType = OSSPutType.AISpeakerTrainJobAudio
      await this.#recognition.run({ path, ossPutType, language }, (asrRequestId, audio) => {
        this.args.onAudioAvailable(asrRequestId, audio)
        this.pop()
      })
    })
  }

  /** Gives the size of the samples, which tells the length: the MP3 is a little longer than its sound. */
  async #convert(): Promise<number> {
    const { audioPath, pcmPath } = this.args
    if (!(await AudioPlugin.audioToChatPcm(audioPath, pcmPath)) || !this.mounted) return 0
    // Only a preview needs it, so the editor doesn't wait for it.
    this.#hasMp3 = AudioPlugin.pcmToMp3AndGetInfo(this.#mp3Path, pcmPath).then(
      ({ duration }) => Boolean(duration),
      () => false,
    )
    return (await phone().files.read(pcmPath)).size
  }

  async #cutPreview() {
    const { trim } = this
    const cut = () =>
      AudioPlugin.cutMp3WithEndAndGetInfo(this.#previewPath, this.#mp3Path, trim.end, trim.start)
    const length = (await this.#hasMp3) && this.mounted ? await cut().catch(() => 0) : 0
    if (!this.mounted || trim !== this.trim) return
    if (length) this.#previewId = `${Date.now()}`
    else showToast(cutFailed)
  }

  #stop() {
    if (this.isPlaying) AudioPlayerManager.stop()
    this.progress = 0
  }
}
