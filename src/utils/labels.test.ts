import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { audioTime, formatDuration, formatTopicDuration, formatWaveDuration } from './duration_labels'
import {
  formatChatTimeStamp,
  formatDate,
  formatDateTimeString,
  formatTimeStamp,
  formatTimeStampIgnoreYear,
} from './time_labels'
import { formatSize } from './files'
import { splitText } from './emoji_text'

const second = 1_000_000

beforeEach(() => {
  // A Tuesday.
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 9, 7, 5), toFake: ['Date'] })
})
afterEach(() => {
  vi.useRealTimers()
})

test.each([
  [new Date(2024, 2, 5, 8, 30), '08:30', '08:30', '37分钟前'],
  [new Date(2024, 2, 5, 9, 7, 0), '09:07', '09:07', '刚刚'],
  [new Date(2024, 2, 5, 9, 8, 0), '09:08', '09:08', '刚刚'],
  [new Date(2024, 2, 4, 23, 5), '昨天 23:05', '昨天 23:05', '10小时前'],
  [new Date(2024, 2, 4, 0, 0), '昨天 00:00', '昨天 00:00', '1天前'],
  [new Date(2024, 2, 3, 23, 59), '周日 23:59', '前天 23:59', '1天前'],
  [new Date(2024, 2, 2, 23, 59), '周六 23:59', '周六 23:59', '2天前'],
  [new Date(2024, 1, 28, 0, 0), '周三 00:00', '周三 00:00', '6天前'],
  [new Date(2024, 1, 27, 9, 8), '2月27日 09:08', '2月27日', '6天前'],
  [new Date(2023, 11, 9, 1, 2), '2023年12月9日 01:02', '12月9日', '87天前'],
])('%s is told as %s, %s or %s', (date, inConversations, withoutYear, ago) => {
  const timeStamp = date.getTime() / 1000
  expect(formatChatTimeStamp(timeStamp)).toBe(inConversations)
  expect(formatTimeStampIgnoreYear(timeStamp)).toBe(withoutYear)
  expect(formatTimeStamp(timeStamp)).toBe(ago)
})

test('dates', () => {
  const timeStamp = new Date(2023, 11, 9, 1, 2).getTime() / 1000
  expect(formatChatTimeStamp(timeStamp, { hideTailWhenShowDate: true })).toBe('2023年12月9日')
  expect(formatDateTimeString(timeStamp)).toBe('2023.12.09')
  expect(formatDate()).toBe('20240305_975')
})

test.each([
  [0, '0:01', '0:00', '00:00:01', 1],
  [2.9 * second, '0:02', '0:02', '00:00:02', 2],
  [65 * second, '1:05', '1:05', '00:01:05', 65],
  [3725 * second, '01:02:05', '01:02:05', '01:02:05', 3725],
  [61 * 3600 * second, '61:00:00', '61:00:00', '61:00:00', 219_600],
])('%d µs take %s', (duration, label, position, ofTopic, seconds) => {
  expect(formatDuration(duration)).toBe(label)
  expect(formatWaveDuration(duration)).toBe(position)
  expect(formatTopicDuration(duration)).toBe(ofTopic)
  expect(audioTime(duration)).toBe(seconds)
})

test('a capped duration stays at its last second', () => {
  expect(formatDuration(40 * second, { maxSecond: 15 })).toBe('0:15')
})

test.each([
  [0, '0B'],
  [1_048_575, '1023KB'],
  [1_048_576, '1MB'],
  [5 * 1024 ** 4, '5120GB'],
])('%d bytes are %s', (bytes, label) => {
  expect(formatSize(bytes)).toBe(label)
})

test('texts are cut at their brackets', () => {
  expect(splitText('你好（笑）ok[x]')).toEqual(['你好', '（笑）', 'ok', '[x]'])
  expect(splitText('(a)(b\n)')).toEqual(['(a)', '(b\n)'])
  expect(splitText('')).toEqual([])
})
