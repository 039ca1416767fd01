import { type VideoSample, VideoSampleSink } from 'mediabunny'
import type { Picture } from '../draw_frame'
import { type Clip, clipAt, second, timeInFile } from '../edit'
import { FramePictures } from './frame_picture'
import { videoTrackOf } from './sources'

/** Up to so far ahead, decoding on is quicker than beginning again at a key frame. */
const longestRun = second
/** Some files round their times to milliseconds. */
const rounding = 1000

/**
 * The frames of one file. Asked for later and later times, it decodes each frame once. A picture is lent until the next
 * question, and the last one stays for any time after it.
 */
export class FrameReader {
  readonly #pictures = new FramePictures()
  #frames: AsyncGenerator<VideoSample, void> | undefined
  #shown: VideoSample | undefined
  #coming: VideoSample | undefined
  #lent: { frame: VideoSample; picture: Picture } | undefined
  #time = 0
  #lastTurn: Promise<unknown> = Promise.resolve()

  constructor(readonly path: string) {}

  at = (time: number) => this.#inTurn(() => this.#moveTo(time))
  close = () => this.#inTurn(() => this.#stop())

  #inTurn<T>(work: () => Promise<T>): Promise<T> {
    const turn = this.#lastTurn.then(work)
    this.#lastTurn = turn.catch(() => this.#stop())
    return turn
  }

  async #moveTo(time: number) {
    const earliest = Math.min(this.#time, this.#shown?.microsecondTimestamp ?? Infinity)
    if (!this.#frames || time < earliest || time > this.#time + longestRun) {
      await this.#stop()
      this.#frames = new VideoSampleSink(await videoTrackOf(this.path)).samples(time / second)
      this.#shown = await this.#next()
      this.#coming = await this.#next()
    }
    this.#time = time
    while (this.#coming && this.#coming.microsecondTimestamp <= time + rounding) {
      this.#shown?.close()
      this.#shown = this.#coming
      this.#coming = await this.#next()
    }
    if (!this.#shown) throw new Error(`${this.path} has no frames`)
    if (this.#lent?.frame !== this.#shown)
      this.#lent = { frame: this.#shown, picture: await this.#pictures.of(this.#shown) }
    return this.#lent.picture
  }

  #next = async () => (await this.#frames!.next()).value ?? undefined

  async #stop() {
    this.#shown?.close()
    this.#coming?.close()
    await this.#frames?.return()
    this.#frames = this.#shown = this.#coming = undefined
  }
}

/** The frames of the clips one after another. A phone has few decoders: it holds two at most. */
export class ClipReader {
  readonly #readers = new Map<number, FrameReader>()

  async at(clips: readonly Clip[], time: number): Promise<Picture | undefined> {
    const { clip, next } = clipAt(clips, time)
    this.#keep(clip?.key, next?.key)
    if (!clip) return undefined
    const picture = await this.#readerOf(clip).at(timeInFile(clip, time))
    // Made ready in time, so that the video doesn't halt at the cut. A failure shows when the clip's turn has come.
    if (next && next.start - time < longestRun)
      this.#readerOf(next)
        .at(next.from)
        .catch(() => {})
    return picture
  }

  close = () => this.#keep()

  #readerOf({ key, path }: Clip) {
    const reader = this.#readers.get(key) ?? new FrameReader(path)
    this.#readers.set(key, reader)
    return reader
  }

  #keep(...keys: (number | undefined)[]) {
    for (const [key, reader] of this.#readers) {
      if (keys.includes(key)) continue
      this.#readers.delete(key)
      void reader.close()
    }
  }
}
