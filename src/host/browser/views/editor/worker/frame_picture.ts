import type { VideoSample } from 'mediabunny'
import { contextOf, type Picture } from '../draw_frame'
import { videoSide } from '../edit'

/** Frames that a phone's decoder has left in graphics memory don't tell theirs, or have turned them into plain colours. */
const formatsInMemory = /^(I4|NV12)/

/**
 * Makes pictures of decoded frames, each in place of the last. A canvas in memory can draw a frame directly, but takes
 * many times longer over its colours than `copyTo` does.
 */
export class FramePictures {
  readonly #context = contextOf(new OffscreenCanvas(1, 1))
  #pixels: ImageData | undefined

  async of(sample: VideoSample): Promise<Picture> {
    const { displayWidth, displayHeight, rotation, flip } = sample
    const { canvas } = this.#context
    const frame = sample.toVideoFrame()
    try {
      if (formatsInMemory.test(frame.format ?? '')) await this.#copy(frame)
      else await this.#fetch(frame)
    } finally {
      frame.close()
    }
    return {
      displayWidth,
      displayHeight,
      draw(context, x, y, width, height) {
        context.save()
        context.translate(x + width / 2, y + height / 2)
        context.scale(flip ? -width : width, height)
        context.rotate((rotation * Math.PI) / 180)
        context.drawImage(canvas, -0.5, -0.5, 1, 1)
        context.restore()
      },
    }
  }

  async #copy(frame: VideoFrame) {
    const { width, height } = frame.visibleRect!
    if (this.#pixels?.width !== width || this.#pixels.height !== height)
      this.#pixels = new ImageData(width, height)
    await frame.copyTo(this.#pixels.data, { format: 'RGBA' })
    this.#resize(width, height)
    this.#context.putImageData(this.#pixels, 0, 0)
  }

  /** No larger than it is drawn: the way out of graphics memory is slow. */
  async #fetch(frame: VideoFrame) {
    const { width, height } = frame.visibleRect!
    const scale = Math.min(1, videoSide / Math.max(width, height))
    const [resizeWidth, resizeHeight] = [width, height].map(side => Math.max(1, Math.round(side * scale)))
    const picture = await createImageBitmap(frame, { resizeWidth, resizeHeight, resizeQuality: 'medium' })
    this.#resize(picture.width, picture.height)
    this.#context.drawImage(picture, 0, 0)
    picture.close()
  }

  #resize(width: number, height: number) {
    const { canvas } = this.#context
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
  }
}
