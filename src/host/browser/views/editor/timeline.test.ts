import { expect, test } from 'vitest'
import { RenderElementType, VideoTransferType } from '../../../../model/enum/editor'
import { RenderElement } from '../../../../model/render_element'
import { poseOfClipAt, second } from './edit'
import { dragged, type Grip } from './placing'
import { Timeline } from './timeline'

function timelineOf(...seconds: number[]) {
  const timeline = new Timeline()
  timeline.insert(
    -1,
    seconds.map((length, index) => ({ path: `${index}`, from: 0, to: length * second })),
  )
  return timeline
}

const text = (start: number, length: number, values: Partial<RenderElement> = {}) =>
  RenderElement.of({ id: 'text', start: start * second, duration: length * second, ...values })
/** Of a file of 8 seconds. */
const music = (start: number, cutStart: number, length: number) =>
  RenderElement.of({
    id: 'music',
    type: RenderElementType.Music,
    audioTime: 8 * second,
    start: start * second,
    cutStart: cutStart * second,
    cutDuration: length * second,
  })
const inSeconds = ({ start, length }: RenderElement) => [start / second, length / second]

test.each([
  ['one that fits stays', text(2, 3), [2, 3]],
  ['one is cut at the end', text(9, 3), [9, 1]],
  ['one without room is moved back', text(10, 3), [7, 3]],
  ['an auto-fit one spans all', text(4, 3, { isAutoFit: true }), [0, 10]],
  ['music ends with its file', music(0, 5, 8), [0, 3]],
  ['music ends with the video', music(6, 0, 8), [6, 4]],
])('in a video of 10 s, %s', (_, element, span) => {
  const timeline = timelineOf(10)
  const placed = timeline.place(element)
  expect(inSeconds(placed)).toEqual(span)
  // The app sends it back with each change, and doesn't always read the answer.
  expect(timeline.place(placed)).toEqual(placed)
})

test('an element that would cover another takes a free row; one that only touches it does not', () => {
  const timeline = timelineOf(10)
  const rows = [text(0, 3), text(3, 3), text(2, 2), text(9, 1, { isAutoFit: true })].map(
    (element, index) => timeline.place(element.copyWith({ id: `${index}` })).row,
  )
  expect(rows).toEqual([0, 0, 1, 2])
})

test('elements follow the clips, and only those that changed are told of', () => {
  const timeline = timelineOf(4, 6)
  const elements = { all: text(0, 1, { isAutoFit: true }), early: text(0, 2), late: text(3, 5) }
  for (const [id, element] of Object.entries(elements)) timeline.place(element.copyWith({ id }))
  const refit = () => Object.fromEntries(timeline.refit().map(element => [element.id, inSeconds(element)]))
  timeline.remove(1)
  expect(refit()).toEqual({ all: [0, 4], late: [3, 1] })
  timeline.copy(0)
  expect(refit()).toEqual({ all: [0, 8] })
})

test('a sound that the video cuts off goes on when that becomes longer; one that was trimmed does not', () => {
  const timeline = timelineOf(4)
  timeline.place(music(0, 1, 7))
  timeline.place(music(0, 0, 3).copyWith({ id: 'trimmed' }))
  const lengthsAfter = (change: () => void) => {
    change()
    timeline.refit()
    return timeline.elements.map(element => inSeconds(element)[1])
  }
  expect(lengthsAfter(() => timeline.copy(0))).toEqual([7, 3])
  expect(lengthsAfter(() => timeline.remove(0))).toEqual([4, 3])
})

test.each<[RenderElement, Grip, number, number[]]>([
  [text(2, 3), 'middle', 9, [7, 3]],
  [text(2, 3), 'start', -9, [0, 5]],
  [text(2, 3), 'start', 9, [4.5, 0.5]],
  [text(0, 10, { isAutoFit: true }), 'end', -4, [0, 6]],
  [music(3, 1, 2), 'start', -9, [2, 3]],
  [music(0, 5, 2), 'end', 9, [0, 3]],
])('a dragged bar stays within the video and its file (%#)', (element, grip, by, span) => {
  const timeline = timelineOf(10)
  expect(inSeconds(timeline.place(dragged(element, grip, by * second, timeline.duration)))).toEqual(span)
})

test('what leads from a clip to the next one stays there when the clip is copied or split', () => {
  const timeline = timelineOf(2, 8)
  timeline.change(0, { transition: VideoTransferType.BLACK })
  timeline.copy(0)
  timeline.split(1, 3 * second)
  const { NONE, BLACK } = VideoTransferType
  expect(timeline.clips.map(({ transition }) => transition)).toEqual([NONE, NONE, BLACK, NONE])
})

test('a clip is split where its file is at that time, unless a part would be too short', () => {
  const timeline = timelineOf(2, 8)
  timeline.change(1, { speed: 2 })
  expect([1, 2.4, 5.6].map(time => timeline.split(1, time * second))).toEqual([
    '当前位置不可分割',
    '分割距离太近',
    '分割距离太近',
  ])
  expect(timeline.split(1, 3 * second)).toBeUndefined()
  expect(timeline.clips.map(({ from, to }) => [from / second, to / second])).toEqual([
    [0, 2],
    [0, 2],
    [2, 8],
  ])
  expect(timeline.duration).toBe(6 * second)
})

test('a transition stays at the end of its clip, and takes at most half of a short one', () => {
  const timeline = timelineOf(4, 4)
  const veilAt = (time: number) => poseOfClipAt(timeline.clips, time * second).veil?.opacity ?? 0
  timeline.change(0, { transition: VideoTransferType.BLACK })
  timeline.split(0, 2 * second)
  timeline.insert(0, [{ path: 'new', from: 0, to: second }])
  expect([1, 3, 4.5, 4.75, 5, 5.25, 5.5].map(veilAt)).toEqual([0, 0, 0, 0.5, 1, 0.5, 0])
  timeline.change(3, { to: second / 2 })
  expect([4.75, 4.875, 5.25].map(veilAt)).toEqual([0, 0.5, 0])
})
