import { expect, test } from 'vitest'
import { turnOf } from './posture'

test.each([
  ['upright', 90, 0, 0],
  ['upright, leaning back', 50, 5, 0],
  ['on its left edge', 0, -90, -1],
  ['on its right edge', 0, 90, 1],
  ['on its left edge, looking down a little', 10, -60, -1],
  ['on its left edge, looking up a little', 170, 80, -1],
  ['upside down, as above somebody who lies in bed', -60, 0, 0],
  ['flat over a table', 10, -10, undefined],
])('the picture of a phone that is held %s is set upright', (_, beta, gamma, turn) => {
  expect(turnOf(beta, gamma)).toBe(turn)
})
