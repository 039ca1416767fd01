import type { VideoSample } from 'mediabunny'
import { contextOf, type Picture } from '../draw_frame'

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
      const { width, height } = frame.visibleRect!
      if (this.#pixels?.width !== width || this.#pixels.height !== height) {
        this.#pixels = new ImageData(width, height)
        Object.assign(canvas, { width, height })
      }
      await frame.copyTo(this.#pixels.data, { format: 'RGBA' })
      this.#context.putImageData(this.#pixels, 0, 0)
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
}
