import { expect, test } from 'vitest'
import { moveHandle, objectionTo, firstTrim } from './trim'

const part = { start: 2e6, end: 6e6, duration: 10e6 }

test.each([
  ['follows the finger, in whole microseconds', 'start', 0.6, { start: 2_000_001 }],
  ['stops at the beginning', 'start', -3e6, { start: 0 }],
  ['stops at the end', 'end', 5e6, { end: 10e6 }],
  ['can meet the other', 'end', -4e6, { end: 2e6 }],
  ['stays when it would pass the end', 'start', 4.1e6, {}],
  ['stays when it would pass the start', 'end', -4.1e6, {}],
] as const)('a handle %s', (_, handle, by, change) => {
  expect(moveHandle(part, handle, by)).toEqual({ ...part, ...change })
})

test.each([
  [0, '上传语音时长需大于2秒'],
  [1.99, '上传语音时长需大于2秒'],
  [2, undefined],
  [12.9, undefined],
  [13, '上传语音时长需小于12秒'],
])('samples of %d s', (seconds, objection) => {
  expect(objectionTo(firstTrim(seconds * 32_000))).toBe(objection)
})

test('the part of an hour can be moved as a whole, and trimmed by keys', () => {
  const moves = [
    ['end', 13e6],
    ['start', 3000e6],
    ['end', -0.5e6],
    ['end', 1000e6],
    ['start', -4000e6],
  ] as const
  let trim = firstTrim(3600 * 32_000)
  const parts = [trim, ...moves.map(([handle, by]) => (trim = moveHandle(trim, handle, by)))]
  expect(parts.map(({ start, end }) => [start / 1e6, end / 1e6])).toEqual([
    [0, 12],
    [13, 25],
    [3013, 3025],
    [3013, 3024.5],
    [3588.5, 3600],
    [0, 11.5],
  ])
})
