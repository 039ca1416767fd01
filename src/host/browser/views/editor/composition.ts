import { FilterType, VideoState } from '../../../../model/enum/editor'
import { readRaster } from '../../../../model/raster'
import type { RenderElement } from '../../../../model/render_element'
import type { ViewHost } from '../../../views'
import { clipAt, timeInFile } from './edit'
import { exportVideo } from './export_video'
import { Film } from './film'
import { Playback } from './playback'
import { Preview } from './preview'
import { SoundStore } from './sound'
import { Studio } from './studio'
import { Timeline } from './timeline'

/** What is marked on the time line: a clip by its key, or an element by its id. */
export type Selection = { clip?: number; element?: string }

/** What the time line's view hears of: only the position has changed, or anything else. */
type Hearer = (change: 'position' | 'content') => void

/** One video while it is edited: ties its time line to its files, its preview and the app. */
export class Composition {
  readonly timeline = new Timeline()
  readonly studio = new Studio()
  readonly sounds = new SoundStore(this.studio)
  readonly playback: Playback
  /** By path. */
  readonly films = new Map<string, Film>()
  selection: Selection = {}
  readonly #soundLengths = new Map<string, number>()
  readonly #rasters = new Map<string, ImageBitmap>()
  readonly #hearers = new Set<Hearer>()
  /** Seen in the preview, but no part of the video. */
  #triedFilter = FilterType.None
  #exporting: Promise<boolean> | undefined
  #hasFailed = false

  /** `side` is that of the canvas, in units. */
  constructor(
    canvas: HTMLCanvasElement,
    readonly side: number,
    readonly host: ViewHost,
  ) {
    const preview = new Preview(this.studio, canvas, this.#fail)
    this.playback = new Playback(this.#edit, preview, this.sounds, {
      moved: currentTime => {
        host.emit({ currentTime })
        this.#tell('position')
      },
      stateChanged: videoState => {
        if (videoState === VideoState.PLAY) this.select({})
        host.emit({ videoState })
      },
      failed: () => host.emit({ tip: '声音无法播放' }),
    })
  }

  get #edit() {
    return this.timeline.toEdit(this.side, this.#rasters)
  }

  /** The clips as the app hears of them. */
  get videoInfos() {
    return this.timeline.clips.map(({ path, from, to, turns }) => {
      const { width, height, frameRate } = this.films.get(path)!.video
      const frame = { frameWidth: width, frameHeight: height, frameRatio: width / height, frameRate }
      return { ...frame, duration: to - from, rotation: turns * 90 }
    })
  }

  listen(hear: Hearer) {
    this.#hearers.add(hear)
    return () => void this.#hearers.delete(hear)
  }

  /** Whatever panel was open has gone by then, and with it the filter that was being tried. */
  select(selection: Selection) {
    this.selection = selection
    this.tryFilter(FilterType.None)
    this.#tell('content')
  }

  /** The same for nothing. The app closes what it has open for a clip or an element. */
  unselect() {
    this.select({})
    this.host.emit({ clickVideo: { videoIndex: -1 } })
  }

  tryFilter(filterType: FilterType) {
    if (filterType === this.#triedFilter) return
    this.#triedFilter = filterType
    this.changed()
  }

  /** Shows the time line as it is now. */
  changed() {
    const edit = this.#edit
    const tried = { filterType: this.#triedFilter, start: 0, end: Infinity }
    this.playback.use({ ...edit, filters: [...edit.filters, tried] })
    this.#tell('content')
  }

  /** The same after the clips have changed, which the elements and the app must follow. */
  clipsChanged() {
    const { timeline, host } = this
    this.playback.pause()
    const moved = timeline.refit()
    this.changed()
    host.emit({
      videoInfos: this.videoInfos,
      maxElementTime: timeline.duration,
      maxVideoTime: timeline.duration,
    })
    for (const element of moved) host.emit({ element: element.toJson() })
  }

  async addVideos(index: number, paths: string[]) {
    const opened = await Promise.allSettled(paths.map(path => this.#openVideo(path)))
    const videos = opened.flatMap(result => (result.status === 'fulfilled' ? result.value : []))
    if (videos.length < paths.length) this.host.emit({ tip: '视频无法打开' })
    if (!videos.length) return
    this.timeline.insert(index, videos)
    this.clipsChanged()
  }

  /** Nothing for a sound that can't be opened. */
  async addElement(element: RenderElement): Promise<RenderElement | undefined> {
    if (element.isSound && !(await this.#openSound(element))) return undefined
    return this.setElement(element)
  }

  /** Answers the element as it lies now. Without a raster of its size, it keeps the one it had. */
  setElement(element: RenderElement): RenderElement {
    const { id, data, size, hasBox } = element
    const pixels = hasBox && data && data !== this.timeline.findElement(id)?.data && readRaster(data, size)
    if (pixels) {
      const canvas = new OffscreenCanvas(pixels.width, pixels.height)
      canvas.getContext('2d', { willReadFrequently: true })!.putImageData(pixels, 0, 0)
      this.#rasters.set(id, canvas.transferToImageBitmap())
    }
    const placed = this.timeline.place(element)
    this.changed()
    return placed
  }

  deleteElement(id: string) {
    this.timeline.removeElement(id)
    this.#rasters.delete(id)
    this.changed()
  }

  /** The present frame under each filter. */
  async filterFrames() {
    const { position } = this.playback
    const { clip } = clipAt(this.timeline.clips, position)
    return clip ? this.studio.run('filteredStills', clip, timeInFile(clip, position)).catch(() => []) : []
  }

  /** The pictures on both sides of the cut after a clip; null for one that can't be had. */
  framesAtCut(index: number) {
    const [one, other] = this.timeline.clips.slice(index)
    const stills = [
      this.studio.run('still', one!, one!.to - 1),
      this.studio.run('still', other!, other!.from),
    ]
    return Promise.all(stills.map(still => still.catch(() => null)))
  }

  /** Whoever asks while one is running gets that one's answer. */
  export(paths: { video: string; cover: string }): Promise<boolean> {
    this.playback.pause()
    return (this.#exporting ??= exportVideo(this.#edit, paths, this).finally(
      () => (this.#exporting = undefined),
    ))
  }

  release() {
    this.playback.pause()
    this.studio.close()
    this.#hearers.clear()
    for (const film of this.films.values()) film.release()
  }

  #tell(change: Parameters<Hearer>[0]) {
    for (const hear of this.#hearers) hear(change)
  }

  /** Said once: each further frame of a spoilt file would fail, too. */
  #fail = () => {
    if (!this.#hasFailed) this.host.emit({ tip: '视频无法播放' })
    this.#hasFailed = true
  }

  async #openVideo(path: string) {
    const known = this.films.get(path)
    if (known) return known.video
    const video = await this.studio.run('openVideo', path, await this.host.files.read(path))
    if (!this.films.has(path)) this.films.set(path, new Film(video, this.studio, () => this.#tell('content')))
    return video
  }

  /** The app doesn't know how long a voice-over has become. */
  async #openSound(element: RenderElement): Promise<boolean> {
    const { audioPath: path } = element
    try {
      const length =
        this.#soundLengths.get(path) ??
        (await this.studio.run('openSound', path, await this.host.files.read(path)))
      this.#soundLengths.set(path, length)
      element.audioTime ||= length
      element.cutDuration ||= length
      return true
    } catch {
      this.host.emit({ tip: '音频无法打开' })
      return false
    }
  }
}

/** The one that is being edited: its time line is a view of its own. */
export const editing: { composition?: Composition } = {}
