import { expect, test } from 'vitest'
import { pictureSize, screenPicture } from './screen_picture'

test('a large photo is shown as a smaller copy, and one whose end is missing as far as it goes', async () => {
  const canvas = new OffscreenCanvas(5000, 4000)
  canvas.getContext('2d')
  const photo = await canvas.convertToBlob({ type: 'image/jpeg' })
  expect(await pictureSize(await screenPicture(photo))).toEqual({ width: 2560, height: 2048 })
  const beginning = photo.slice(0, photo.size / 2)
  expect(await screenPicture(beginning)).toBe(beginning)
})
