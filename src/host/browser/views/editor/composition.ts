import { VideoState } from '../../../../model/enum/editor'
import type { ViewHost } from '../../../views'
import { type Clip, closeClip, copyOf, lengthOf, openClip } from './clip'
import { type EditedElement, isSound, type Layer, pictureLayer, soundLayer } from './elements'

/** In seconds. A clip that is that close to its end is over. */
const nearlyOver = 0.03

const microseconds = (seconds: number) => Math.round(seconds * 1e6)

/** The clips one after another, with all that lies over them, played in `stage`. Positions are in seconds. */
export class Composition {
  clips: Clip[] = []
  readonly elements = new Map<string, EditedElement>()
  selectedElement = ''
  position = 0
  isPlaying = false
  readonly #layers = new Map<string, Layer>()
  readonly #hearers = new Set<() => void>()
  #isMuted = false
  #frame = 0

  constructor(
    readonly stage: HTMLElement,
    readonly host: ViewHost,
  ) {}

  get duration() {
    return this.startOf(this.clips.length)
  }

  startOf = (index: number) => this.clips.slice(0, index).reduce((total, clip) => total + lengthOf(clip), 0)

  /** The clip that is shown at the position. */
  get index() {
    const index = this.clips.findIndex((clip, at) => this.position < this.startOf(at) + lengthOf(clip))
    return index < 0 ? this.clips.length - 1 : index
  }

  /** Hears every change of the clips, the elements and the position. */
  listen(hear: () => void) {
    this.#hearers.add(hear)
    return () => void this.#hearers.delete(hear)
  }
  tell() {
    for (const hear of this.#hearers) hear()
  }

  async addVideos(index: number, paths: string[]) {
    const clips = await Promise.all(paths.map(path => openClip(this.host.files, path)))
    const place = index < 0 ? this.clips.length : index
    this.#arrange([...this.clips.slice(0, place), ...clips, ...this.clips.slice(place)])
  }

  /** Cuts a clip at the position, if it's there. */
  split(index: number) {
    const clip = this.clips[index]!
    const cut = clip.from + (this.position - this.startOf(index)) * clip.speed
    if (cut <= clip.from || cut >= clip.to) return
    this.#replace(index, copyOf(clip, { to: cut }), copyOf(clip, { from: cut }))
  }
  copy(index: number) {
    const clip = this.clips[index]!
    this.#replace(index, copyOf(clip), copyOf(clip))
  }
  deleteClip(index: number) {
    this.#replace(index)
  }
  rotate(index: number) {
    const clip = this.clips[index]!
    clip.turns = (clip.turns + 1) % 4
    this.#arrange(this.clips)
  }
  setSpeed(index: number, speed: number) {
    this.clips[index]!.speed = speed
    this.#arrange(this.clips)
  }
  setVolume(index: number, volume: number) {
    this.clips[index]!.volume = volume
    this.#showClip()
  }
  mute(isMuted: boolean) {
    this.#isMuted = isMuted
    this.#showClip()
  }

  setElement(element: EditedElement) {
    this.#layers.get(element.id)?.remove()
    this.elements.set(element.id, element)
    this.#layers.set(
      element.id,
      isSound(element) ? soundLayer(this.host.files, element) : pictureLayer(this.stage, element),
    )
    this.#followLayers()
    this.tell()
  }
  deleteElement(id: string) {
    this.#layers.get(id)?.remove()
    this.#layers.delete(id)
    this.elements.delete(id)
    this.tell()
  }

  seek(position: number) {
    this.position = Math.max(0, Math.min(position, this.duration))
    this.#showClip(true)
    this.#changed()
  }

  async play() {
    if (!this.clips.length) return
    if (this.position >= this.duration - nearlyOver) this.position = 0
    this.isPlaying = true
    this.#showClip(true)
    await this.clips[this.index]!.player.play()
    this.host.emit({ videoState: VideoState.PLAY })
    cancelAnimationFrame(this.#frame)
    this.#frame = requestAnimationFrame(this.#step)
  }

  pause(state = VideoState.PAUSE) {
    cancelAnimationFrame(this.#frame)
    const wasPlaying = this.isPlaying
    this.isPlaying = false
    for (const { player } of this.clips) player.pause()
    this.#followLayers()
    if (wasPlaying) this.host.emit({ videoState: state })
  }

  release() {
    this.pause()
    for (const clip of this.clips) closeClip(clip)
    for (const layer of this.#layers.values()) layer.remove()
    this.clips = []
    this.#layers.clear()
    this.#hearers.clear()
  }

  #step = () => {
    const { index } = this
    const clip = this.clips[index]!
    const { player, from, to, speed } = clip
    this.position = this.startOf(index) + Math.max(0, player.currentTime - from) / speed
    if (player.currentTime >= to - nearlyOver || player.ended) {
      player.pause()
      this.position = this.startOf(index + 1)
      if (index === this.clips.length - 1) {
        this.#changed()
        return this.pause(VideoState.END)
      }
      this.#showClip(true)
      void this.clips[index + 1]!.player.play().catch(() => {})
    }
    this.#changed()
    this.#frame = requestAnimationFrame(this.#step)
  }

  #changed() {
    this.#followLayers()
    this.host.emit({ currentTime: microseconds(this.position) })
    this.tell()
  }

  #followLayers() {
    for (const layer of this.#layers.values()) layer.follow(microseconds(this.position), this.isPlaying)
  }

  /** Puts the present clip on the stage, and with `isMoved` at its present picture. */
  #showClip(isMoved = false) {
    const { index } = this
    for (const [at, { player, turns, volume, speed }] of this.clips.entries()) {
      player.style.visibility = at === index ? 'visible' : 'hidden'
      player.style.rotate = `${turns * 90}deg`
      player.volume = Math.min(1, volume)
      player.muted = this.#isMuted
      player.playbackRate = speed
      if (at !== index) player.pause()
    }
    const clip = this.clips[index]
    if (clip && isMoved)
      clip.player.currentTime = clip.from + (this.position - this.startOf(index)) * clip.speed
  }

  #replace(index: number, ...clips: Clip[]) {
    closeClip(this.clips[index]!)
    this.#arrange(this.clips.toSpliced(index, 1, ...clips))
  }

  #arrange(clips: Clip[]) {
    this.pause()
    this.clips = clips
    for (const { player } of clips) {
      Object.assign(player.style, {
        position: 'absolute',
        inset: '0',
        width: '100%',
        height: '100%',
        objectFit: 'contain',
      })
      // Whatever lies over the video stays there.
      if (!player.parentNode) this.stage.prepend(player)
    }
    const duration = microseconds(this.duration)
    this.host.emit({
      videoInfos: clips.map(({ info, from, to, turns }) => ({
        ...info,
        duration: microseconds(to - from),
        rotation: turns * 90,
      })),
      maxElementTime: duration,
      maxVideoTime: duration,
      videosEmpty: clips.length === 0,
    })
    this.seek(this.position)
  }
}

/** The one that is being edited: its time line is a view of its own. */
export const editing: { composition?: Composition } = {}
