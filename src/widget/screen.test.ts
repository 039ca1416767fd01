import { expect, test, vi } from 'vitest'
import { toUnits } from './screen'

test.each([
  [375, 100, 100],
  [300, 80, 100],
  [800, 100, 100],
  [0, 0, 0],
])('on a page %i pixels wide, %i of them are %i units', (innerWidth, pixels, units) => {
  vi.stubGlobal('innerWidth', innerWidth)
  expect(toUnits(pixels)).toBe(units)
})
