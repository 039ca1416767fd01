import { expect, test } from 'vitest'
import { decodeSmaller } from './decode_smaller'

const [width, height] = [1600, 800]

/** As a phone's camera makes it: with its own range of colours, and a note of how it was held. */
async function photo(turn: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d', { colorSpace: 'display-p3' })!
  for (const [index, color] of [
    'color(display-p3 1 0 0)',
    'color(display-p3 0 1 0)',
    '#2040e0',
    '#f0d020',
  ].entries()) {
    context.fillStyle = color
    context.fillRect((index % 2) * (width / 2), index < 2 ? 0 : height / 2, width / 2, height / 2)
  }
  const drawn = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.95 })
  const exif = new TextEncoder().encode('Exif\0\0MM\0*')
  const notes = [...exif, 0, 0, 0, 8, 0, 1, 0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, turn, 0, 0, 0, 0, 0, 0]
  const part = Uint8Array.of(0xff, 0xe1, 0, notes.length + 2, ...notes)
  return new Blob([drawn.slice(0, 2), part, drawn.slice(2)])
}

/** The colour in the middle of each quarter, to the nearest of a few. */
function colors(picture: ImageBitmap): string[] {
  const context = new OffscreenCanvas(4, 4).getContext('2d')!
  context.drawImage(picture, 0, 0, 4, 4)
  const at = (x: number, y: number) =>
    [...context.getImageData(x, y, 1, 1).data].map(value => Math.round(value / 32)).join()
  return [at(0, 0), at(3, 0), at(0, 3), at(3, 3)]
}

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'a photo of turn %i is decoded small, and the right way up',
  async turn => {
    const file = await photo(turn)
    const whole = await createImageBitmap(file)
    const small = await decodeSmaller(file, { width: whole.width, height: whole.height, scale: 0.3 })
    expect([small.width, small.height]).toEqual([whole.width * 0.375, whole.height * 0.375])
    expect(colors(small)).toEqual(colors(whole))
  },
)

test('a picture of another kind is left to others', async () => {
  const canvas = new OffscreenCanvas(9, 9)
  canvas.getContext('2d')
  const png = await canvas.convertToBlob({ type: 'image/png' })
  await expect(decodeSmaller(png, { width: 9, height: 9, scale: 0.5 })).rejects.toThrow()
})
