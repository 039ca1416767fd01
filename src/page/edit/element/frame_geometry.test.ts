import { expect, test } from 'vitest'
import { RenderElementType } from '../../../model/enum/editor'
import { RenderElement } from '../../../model/render_element'
import { resized, rotationTowards } from './frame_geometry'

const size = { width: 100, height: 50 }
const quarter = Math.PI / 2

test.each([
  ['each side by itself', 0, { x: 20, y: -10 }, [120, 40]],
  ['along its own sides when it is turned', quarter, { x: 10, y: 20 }, [120, 40]],
  ['not at all where a side would be left 10 or less', 0, { x: 20, y: -40 }, [100, 50]],
])('a box is resized %s', (_, rotation, by, [width, height]) => {
  const picture = RenderElement.of({ type: RenderElementType.Image, size, rotation })
  expect(resized(picture, by).size).toEqual({
    width: expect.closeTo(width!),
    height: expect.closeTo(height!),
  })
})

test.each([
  [0, { x: 25, y: 50 }, 1],
  [0, { x: -25, y: -50 }, 3],
  [1, { x: -100, y: 50 }, 2],
])('turned by %i quarters, with its corner drawn to %o, it is turned by %i', (before, finger, after) => {
  expect(rotationTowards(finger, size, before * quarter)).toBeCloseTo(after * quarter)
})
