import { renameSync, writeFileSync } from 'node:fs'
import { encodeQR } from 'qr'

const [width, height] = [640, 480]

/** Writes the film of Chromium's fake camera: the QR code of a text. It is seen when the camera is next opened. */
export function filmCode(file: string, text: string) {
  const code = encodeQR(text, 'raw', { border: 4, scale: 7 })
  const grey = Buffer.alloc(width * height, 110)
  const [left, top] = [(width - code.length) >> 1, (height - code.length) >> 1]
  for (const [y, row] of code.entries())
    for (const [x, isDark] of row.entries()) grey[(top + y) * width + left + x] = isDark ? 30 : 220
  const header = `YUV4MPEG2 W${width} H${height} F10:1 Ip A1:1 C420jpeg\nFRAME\n`
  const noColour = Buffer.alloc(grey.length / 2, 128)
  // A camera that is open goes on reading the old file.
  writeFileSync(`${file}.next`, Buffer.concat([Buffer.from(header), grey, noColour]))
  renameSync(`${file}.next`, file)
}
