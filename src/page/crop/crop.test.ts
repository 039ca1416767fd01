import { expect, test } from 'vitest'
import { coveringScale, getCropRect, getImageRect, isCropValid, sourceRect } from './crop_geometry'
import { CropPageState } from './crop_page_state'

const screen = { width: 360, height: 780 }

test.each([
  ['landscape', { width: 4000, height: 3000 }, 4 / 3],
  ['square', { width: 1000, height: 1000 }, 1],
  ['tall', { width: 100, height: 1000 }, 360 / 78],
])('a %s picture first spans the screen with its shorter side', (_kind, picture, scale) => {
  expect(coveringScale(screen, picture)).toBeCloseTo(scale)
})

test('untouched, the middle of the picture is cut out', () => {
  const picture = { width: 2000, height: 1000 }
  const image = getImageRect(screen, picture, { scale: coveringScale(screen, picture), x: 0, y: 0 })
  const { left, top, width, height } = sourceRect(picture, image, getCropRect(screen))
  const side = (1000 * 320) / 360
  expect([width, height].map(Math.round)).toEqual([side, side].map(Math.round))
  expect([left, top].map(Math.round)).toEqual([(2000 - side) / 2, (1000 - side) / 2].map(Math.round))
})

test('the window is never uncovered, and the picture slides along its edge', () => {
  const page = new CropPageState()
  page.screen = screen
  page.picture = { width: 1000, height: 1000, close() {} }
  page.startGesture([{ x: 100, y: 400 }])
  page.updateGesture([{ x: 125, y: 410 }])
  expect(page.placing).toEqual({ scale: 1, x: 0, y: 10 })
  // The finger has come back to where the picture stopped.
  page.updateGesture([{ x: 110, y: 410 }])
  expect(page.placing).toEqual({ scale: 1, x: 10, y: 10 })

  const fingers = (distance: number) => [
    { x: 180 - distance, y: 400 },
    { x: 180 + distance, y: 400 },
  ]
  page.startGesture(fingers(50))
  page.updateGesture(fingers(100))
  expect(page.placing.scale).toBe(2)
  page.updateGesture(fingers(10))
  expect(page.placing.scale).toBe(2)
})

test('a gesture that begins below the window counts from where it gets there', () => {
  const page = new CropPageState()
  page.screen = screen
  page.picture = { width: 1500, height: 1000, close() {} }
  page.placing = { scale: 1.5, x: 0, y: 0 }
  const [low, near, nearer] = [600, 560, 550].map(y => ({ x: 80, y }))
  page.startGesture([low!])
  page.updateGesture([near!])
  page.updateGesture([nearer!])
  expect(page.placing).toEqual({ scale: 1.5, x: 0, y: -10 })

  const pinch = (y: number) => [
    { x: 200, y: 400 },
    { x: 200, y },
  ]
  page.startGesture(pinch(800))
  page.updateGesture(pinch(700))
  page.updateGesture(pinch(730))
  expect(page.placing.scale).toBeCloseTo(1.6)
})

test('on a screen of another size the window fits, and the picture covers it again', () => {
  const page = new CropPageState()
  page.picture = { width: 1000, height: 3000, close() {} }
  for (const size of [screen, { width: 430, height: 300 }, { width: 430, height: 900 }]) {
    page.resize(size)
    const window = getCropRect(size)
    expect(Math.min(window.left, window.top)).toBe(20)
    expect(isCropValid(page.imageRect!, window)).toBe(true)
  }
})
