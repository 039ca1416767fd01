import { AudioPlugin } from '../../channel/audio_plugin'
import { AudioEvent } from '../../eventbus/events'
import { type OnRecognised, Recognition, type Recording } from '../../manager/sound/recognition'
import { beyondScreen } from '../../answers/result_wait'
import { silenceForRecording, whenSilenced } from '../../manager/sound/silence'
import { Network } from '../../net/network'
import { showToast } from '../../utils/message'
import { PageState } from '../../navigation/page_state'
import { checkShowPermissionDialog } from '../permissions'

/** The phone records to its `path`. */
export interface SendAudioArgs extends Recording {
  enabled: boolean
  /** In microseconds; at the longest a recording is sent by itself. */
  minDuration: number
  maxDuration: number
  /**
   * Hears what was said, though the button may have gone by then. It is the one that the button had when the finger
   * left, so it knows what the voice was spoken for.
   */
  onResult: OnRecognised
  /** True once the phone records, false when the button can be used again. */
  onRecording: (isRecording: boolean) => void
  onTooShort?: () => void
}

/** What can be seen of a recording. */
export interface SendAudioConfig {
  /** From the first moment until the voice has been recognised. */
  isRecording: boolean
  /** The phone's microphone is open, which takes a while: what is said from now on isn't lost. */
  isHearing: boolean
  /** The finger has left. */
  isStopping: boolean
  /** The voice is long enough, and on its way. */
  isRecognising: boolean
  /** In microseconds. */
  time: number
  /** From 0 to 150. */
  volume: number
  /** How high the level bars are beside each other. */
  bars: number[]
}

/** A place on the screen, in units. */
export interface Point {
  x: number
  y: number
}

/** How far up the finger has to slide, in units. */
const cancelDistance = 10
/** In milliseconds. */
const levelPause = 100

const wave = Array.from({ length: 25 }, (_, index) => Math.sin((index * Math.PI) / 6 - Math.PI / 2) + 1.5)

const idle = { isRecording: false, isHearing: false, isStopping: false, isRecognising: false }

/** Both halves move outwards; what leaves at the ends comes back in the middle. */
function moveBars(bars: number[]): number[] {
  const [first, last] = [bars[0]!, bars.at(-1)!]
  return [...bars.slice(1, 12), first, first, last, ...bars.slice(13, -1)]
}

/** The button that records for as long as it's held, and hands over what was said. */
export class SendAudioState extends PageState<SendAudioArgs> implements SendAudioConfig {
  isRecording = false
  isHearing = false
  isStopping = false
  isRecognising = false
  time = 0
  volume = 0
  bars = wave

  /** Where the finger went down. */
  #pressed: Point = { x: 0, y: 0 }
  /** The finger has neither moved nor left since. */
  #isPressPending = false
  #started = Promise.resolve()
  #lastLevel = 0
  #endSilence = () => {}
  readonly #recognition = new Recognition(beyondScreen)

  override initState() {
    AudioPlugin.prepareRecording()
    this.listen(AudioEvent, ({ data }) => {
      if (this.isRecording && 'volume' in data) this.#hearLevel(Number(data.volume), Number(data.recordTime))
    })
    // A covered button never hears that the finger has left.
    this.endWith(whenSilenced(() => this.cancel()))
  }

  override dispose() {
    // A voice that is on its way goes on.
    if (this.isStopping) return
    this.#recognition.drop()
    // The microphone would stay open.
    if (this.isRecording) void this.#stopRecorder(false).catch(() => {})
  }

  async press(point: Point) {
    if (this.#isHeld || this.isRecognising || !this.args.enabled) return
    this.#pressed = point
    this.#isPressPending = true
    // Its turn comes once the last recording, which nobody wants, has been closed.
    if (this.isStopping) return
    const isGranted = await checkShowPermissionDialog('microphone')
    if (!isGranted || !this.#isPressPending || this.isRecording || !this.mounted) return
    this.#endSilence = silenceForRecording()
    this.#show({ isRecording: true, time: 0, volume: 0 })
    this.#started = AudioPlugin.startChatRecording(this.args.path)
    try {
      await this.#started
      if (!this.#isHeld) return
      this.#show({ isHearing: true })
      this.args.onRecording(true)
    } catch (error) {
      this.#endSilence()
      // Whoever stops it meanwhile says so.
      if (this.#isHeld) this.#fail()
      throw error
    }
  }

  move(point: Point) {
    // No finger rests quite still.
    const isResting = Math.hypot(point.x - this.#pressed.x, point.y - this.#pressed.y) <= cancelDistance
    if (!isResting) this.#isPressPending = false
    if (this.#isHeld && this.#isCancelling(point)) void this.stop(false)
  }

  release(point: Point) {
    this.#isPressPending = false
    if (this.isRecording) void this.stop(!this.#isCancelling(point))
  }

  /** The phone has taken the touch away. */
  cancel() {
    this.#isPressPending = false
    if (this.isRecording) void this.stop(false)
  }

  async stop(isSend: boolean) {
    if (!this.#isHeld) return
    const { args } = this
    this.#recognition.drop()
    this.#isPressPending = false
    this.#show({ isStopping: true })
    try {
      await this.#stopRecorder(isSend)
      if (!Network.isNetworkAvailable()) showToast('似乎与网络断开了连接')
      else if (isSend) await this.#send(args)
      this.#reset()
    } catch (error) {
      this.#fail()
      throw error
    }
  }

  get #isHeld(): boolean {
    return this.isRecording && !this.isStopping && this.mounted
  }

  /** Steeply upwards. */
  #isCancelling({ x, y }: Point): boolean {
    const [right, up] = [x - this.#pressed.x, this.#pressed.y - y]
    return up > cancelDistance && up > Math.abs(right)
  }

  #hearLevel(volume: number, time: number) {
    this.time = time
    const now = performance.now()
    if (now - this.#lastLevel > levelPause) {
      this.#lastLevel = now
      this.#show({ volume, bars: moveBars(this.bars) })
    }
    if (time >= this.args.maxDuration) void this.stop(true)
  }

  /** A stop that overtook the start would leave the recorder running. */
  async #stopRecorder(isSend: boolean) {
    try {
      await this.#started
      await AudioPlugin.stopChatRecording(isSend, this.args.path)
    } finally {
      this.#endSilence()
    }
  }

  async #send(args: SendAudioArgs) {
    if (this.time < args.minDuration) return args.onTooShort?.()
    this.#isPressPending = false
    this.#show({ isRecognising: true })
    await this.#recognition.run(args, args.onResult)
  }

  #fail() {
    showToast('录音失败，请重试')
    this.#isPressPending = false
    this.#reset()
  }

  #reset() {
    this.#show({ ...idle, time: 0, volume: 0 })
    // Who was told that it had failed has perhaps said it again elsewhere.
    if (!this.mounted) return this.#recognition.drop()
    this.args.onRecording(false)
    if (this.#isPressPending) void this.press(this.#pressed)
  }

  #show(change: Partial<SendAudioConfig>) {
    Object.assign(this, change)
    this.redraw()
  }
}
