import { expect, test } from 'vitest'
import { moveHandle, objectionTo, wholeOf } from './trim'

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
  expect(objectionTo(wholeOf(seconds * 32_000))).toBe(objection)
})
