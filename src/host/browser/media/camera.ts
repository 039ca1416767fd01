import { directionOf } from './cameras'
import { capabilitiesOf, type Lens, openLens, stop } from './lens'
import { followPosture, type Turn, turnedClip } from './posture'

const photoQuality = 0.92

/** The best first. Plain "video/mp4" may be VP9, which the editor can't read from such a file. */
const clipTypes = ['video/mp4;codecs=avc1,mp4a.40.2', 'video/mp4;codecs=avc1,opus', 'video/webm']

/** One camera at a time, whose picture fills a place on screen. The views that film or scan are made of it. */
export class Camera {
  readonly #video = document.createElement('video')
  #stream: MediaStream | undefined
  #recording: { recorder: MediaRecorder; clip: Promise<Blob>; turn: Turn } | undefined
  #posture: ReturnType<typeof followPosture> | undefined
  #isFront = false
  /** A stream that was asked for before the last closing is no longer wanted. */
  #closings = 0

  constructor(place: HTMLElement) {
    const video = this.#video
    video.muted = true
    video.playsInline = true
    Object.assign(video.style, { display: 'block', width: '100%', height: '100%', objectFit: 'cover' })
    place.append(video)
  }

  /** Answers true once there is a picture, false when it was closed or opened anew before that. */
  async open(lens: Lens, { withSound = false } = {}): Promise<boolean> {
    // Phones can't have two cameras open.
    this.close()
    const closings = this.#closings
    const isWanted = () => closings === this.#closings
    try {
      const stream = await openLens(lens, { withSound, isWanted })
      if (isWanted()) await this.#show(stream)
      else stop(stream)
      return isWanted()
    } catch (error) {
      if (!isWanted()) return false
      this.close()
      throw error
    }
  }

  /** Gives camera and microphone back. A clip that is being recorded is lost. */
  close() {
    this.#closings++
    if (this.#stream) stop(this.#stream)
    this.#posture?.end()
    this.#stream = this.#recording = this.#posture = undefined
    this.#video.srcObject = null
  }

  remove() {
    this.close()
    this.#video.remove()
  }

  /** Does nothing without a torch. */
  async setTorch(isOn: boolean) {
    const track = this.#stream?.getVideoTracks()[0]
    const torch: MediaTrackConstraintSet & { torch: boolean } = { torch: isOn }
    // The camera may be closed before it has answered.
    if (track && capabilitiesOf(track).torch)
      await track.applyConstraints({ advanced: [torch] }).catch(() => {})
  }

  /** What the open camera sees now, never mirrored. It can be handed to a worker; whoever has it last closes it. */
  frame(): Promise<ImageBitmap> {
    return createImageBitmap(this.#video)
  }

  /** A JPEG. */
  async takePhoto(): Promise<Blob> {
    const turn = this.#turn
    const frame = await this.frame()
    const { width, height } = frame
    const canvas = turn ? new OffscreenCanvas(height, width) : new OffscreenCanvas(width, height)
    const context = canvas.getContext('2d')!
    context.translate(canvas.width / 2, canvas.height / 2)
    context.rotate((turn * Math.PI) / 2)
    context.drawImage(frame, -width / 2, -height / 2)
    frame.close()
    return canvas.convertToBlob({ type: 'image/jpeg', quality: photoQuality })
  }

  /** Done when the clip has begun, which may take a second. */
  async startRecording() {
    await this.#record(clipTypes.filter(type => MediaRecorder.isTypeSupported(type)))
  }

  async stopRecording(): Promise<Blob> {
    const recording = this.#recording
    this.#recording = undefined
    recording?.recorder.stop()
    const clip = await recording?.clip
    if (!clip?.size) throw new Error('Nothing was recorded')
    return turnedClip(clip, recording!.turn)
  }

  async #record([mimeType, ...others]: string[]) {
    if (!this.#stream) throw new Error('The camera is closed')
    const recorder = new MediaRecorder(this.#stream, { mimeType })
    const clip = new Promise<Blob>(resolve => (recorder.ondataavailable = ({ data }) => resolve(data)))
    const recording = (this.#recording = { recorder, clip, turn: this.#turn })
    try {
      await new Promise((resolve, reject) => {
        recorder.onstart = resolve
        recorder.onerror = recorder.onstop = () => reject(new Error('The recording didn’t begin'))
        // In one piece: a clip made of several doesn't know how long it is.
        recorder.start()
      })
    } catch (error) {
      // A phone may be able to film in a type, but not at the camera's size.
      if (this.#recording !== recording || !others.length) throw error
      await this.#record(others)
    }
  }

  get #turn(): Turn {
    const turn = this.#posture?.turn ?? 0
    // It looks the other way.
    return this.#isFront ? (-turn as Turn) : turn
  }

  async #show(stream: MediaStream) {
    const video = this.#video
    this.#stream = video.srcObject = stream
    const track = stream.getVideoTracks()[0]!
    const { facingMode } = track.getSettings()
    this.#isFront = facingMode ? facingMode === 'user' : directionOf(track.label) === 'front'
    this.#posture = followPosture()
    // People expect to see themselves as in a mirror.
    video.style.scale = this.#isFront ? '-1 1' : ''
    await video.play()
  }
}
