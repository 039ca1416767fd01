// Is given a camera's frames one at a time, and answers each with the text of the QR code in it, or ''.
import decodeQR from 'qr/decode.js'

/** In pixels. Enough for a code that takes a fifth of the picture; more only takes longer. */
const longestSide = 1080

const canvas = new OffscreenCanvas(1, 1)
const context = canvas.getContext('2d', { willReadFrequently: true })!

function decode(frame: ImageBitmap): string {
  const scale = Math.min(1, longestSide / Math.max(frame.width, frame.height))
  canvas.width = Math.round(frame.width * scale)
  canvas.height = Math.round(frame.height * scale)
  context.drawImage(frame, 0, 0, canvas.width, canvas.height)
  frame.close()
  try {
    return decodeQR(context.getImageData(0, 0, canvas.width, canvas.height))
  } catch {
    // It throws when it finds none.
    return ''
  }
}

addEventListener('message', ({ data }: MessageEvent<ImageBitmap>) => postMessage(decode(data)))
