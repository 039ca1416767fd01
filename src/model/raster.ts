import type { Context2D, Size } from './element_painters'

// A text or picture travels to the phone's canvas as bare pixels: red, green, blue and alpha, a byte each, the colours
// multiplied by the alpha, row by row from the top. How many there are follows from the size of its box.

/** An exported video has about two pixels for each unit, also where the screen has fewer. */
const pixelsPerUnit = () => Math.max(2, devicePixelRatio)

const rasterSize = ({ width, height }: Size): Size => ({
  width: Math.max(1, Math.trunc(width * pixelsPerUnit())),
  height: Math.max(1, Math.trunc(height * pixelsPerUnit())),
})

function scaleColors(pixels: Uint8ClampedArray, factorOf: (alpha: number) => number) {
  for (let at = 0; at < pixels.length; at += 4) {
    const alpha = pixels[at + 3]!
    if (alpha === 0 || alpha === 255) continue
    const factor = factorOf(alpha)
    for (let part = at; part < at + 3; part++) pixels[part]! *= factor
  }
}

/** `paint` draws in units. */
export function rasterise(box: Size, paint: (context: Context2D) => void): Uint8Array {
  const { width, height } = rasterSize(box)
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!
  context.scale(pixelsPerUnit(), pixelsPerUnit())
  paint(context)
  const { data } = context.getImageData(0, 0, width, height)
  scaleColors(data, alpha => alpha / 255)
  return new Uint8Array(data.buffer)
}

/** Nothing when the bytes are no raster of such a box. */
export function readRaster(bytes: Uint8Array, box: Size): ImageData | undefined {
  const { width, height } = rasterSize(box)
  if (bytes.length !== width * height * 4) return undefined
  const pixels = new Uint8ClampedArray(bytes)
  scaleColors(pixels, alpha => 255 / alpha)
  return new ImageData(pixels, width, height)
}
