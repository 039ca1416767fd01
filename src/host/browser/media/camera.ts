import { directionOf } from './cameras'
import { capabilitiesOf, type Lens, openLens, stop } from './lens'

const photoQuality = 0.92

/** The best first. Plain "video/mp4" may be VP9, which the editor can't read from such a file. */
const clipTypes = ['video/mp4;codecs=avc1,mp4a.40.2', 'video/mp4;codecs=avc1,opus', 'video/webm']

/** One camera at a time, whose picture fills a place on screen. The views that film or scan are made of it. */
export class Camera {
  readonly #video = document.createElement('video')
  #stream: MediaStream | undefined
  #recording: { recorder: MediaRecorder; clip: Promise<Blob> } | undefined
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
    this.#stream = this.#recording = undefined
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
    const frame = await this.frame()
    const canvas = new OffscreenCanvas(frame.width, frame.height)
    canvas.getContext('2d')!.drawImage(frame, 0, 0)
    frame.close()
    return canvas.convertToBlob({ type: 'image/jpeg', quality: photoQuality })
  }

  /** Done when the clip has begun, which may take a second. */
  async startRecording() {
    if (!this.#stream) throw new Error('The camera is closed')
    const mimeType = clipTypes.find(type => MediaRecorder.isTypeSupported(type))
    const recorder = new MediaRecorder(this.#stream, { mimeType })
    const clip = new Promise<Blob>(resolve => (recorder.ondataavailable = ({ data }) => resolve(data)))
    this.#recording = { recorder, clip }
    await new Promise((resolve, reject) => {
      recorder.onstart = resolve
      recorder.onerror = recorder.onstop = () => reject(new Error('The recording didn’t begin'))
      // In one piece: a clip made of several doesn't know how long it is.
      recorder.start()
    })
  }

  async stopRecording(): Promise<Blob> {
    const recording = this.#recording
    this.#recording = undefined
    recording?.recorder.stop()
    const clip = await recording?.clip
    if (!clip?.size) throw new Error('Nothing was recorded')
    return clip
  }

  async #show(stream: MediaStream) {
    const video = this.#video
    this.#stream = video.srcObject = stream
    const track = stream.getVideoTracks()[0]!
    const { facingMode } = track.getSettings()
    const isFront = facingMode ? facingMode === 'user' : directionOf(track.label) === 'front'
    // People expect to see themselves as in a mirror.
    video.style.scale = isFront ? '-1 1' : ''
    await video.play()
  }
}
