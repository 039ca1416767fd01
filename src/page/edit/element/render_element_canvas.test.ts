import { expect, test, vi } from 'vitest'
import { RenderElementType } from '../../../model/enum/editor'
import { RenderElement } from '../../../model/render_element'
import { RenderElementCanvas } from './render_element_canvas'

const text = (row: number, start: number, end: number, isAutoFit = false) =>
  RenderElement.of({ row, start, duration: end - start, isAutoFit })
const music = RenderElement.of({ type: RenderElementType.Music, duration: 1, cutDuration: 5 })
const holding = (elements: RenderElement[]) => Object.assign(new RenderElementCanvas(375), { elements })

test.each([
  ['nothing', [], false, 0],
  ['what it only touches', [text(0, 0, 4), text(0, 8, 9)], false, 0],
  ['what it overlaps', [text(0, 0, 5)], false, 1],
  ['a sound, by its cut', [music], false, 1],
  ['what it lies within or around, with an empty row between', [text(0, 0, 9), text(2, 5, 6)], false, 1],
  ['what spans the video, however short that is', [text(0, 0, 1, true)], false, 1],
  ['anything, when it spans the video itself', [text(0, 0, 1)], true, 1],
])('the row of an element from 4 to 8 beside %s', (_, elements, isAutoFit, row) => {
  expect(holding(elements).getAvailableRow(4, 4, isAutoFit)).toBe(row)
})

test('a recording gets a row in which everything has ended', () => {
  const canvas = holding([text(0, 2, 5)])
  expect([0, 2, 4, 5].map(start => canvas.getAvailableRecordRow(start))).toEqual([1, 1, 1, 0])
})

test('the playhead draws the frames only when one comes or goes', () => {
  const canvas = holding([text(0, 2, 5)])
  const draw = vi.fn<(time: number) => void>()
  canvas.drawWith(() => draw(canvas.currentTime))
  for (let time = 0; time < 9; time++) canvas.movePlayhead(time)
  expect(draw.mock.calls).toEqual([[2], [6]])
})
