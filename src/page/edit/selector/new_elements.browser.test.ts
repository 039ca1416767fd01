import { expect, test } from 'vitest'
import { AppTextStyles } from '../../../model/custom_text_style'
import { RenderElementCanvas } from '../element/render_element_canvas'
import { newText } from './new_elements'

test.each([
  ['a short text', '你好', 30],
  ['one that takes some lines', '今天的晚霞真好看，我们一起去海边走走吧', 30],
  ['one that would fill the video', '很长'.repeat(100), 19],
])('%s lies within the video, with its corners in reach', (_, text, fontSize) => {
  const { position, size, textStyle } = newText(new RenderElementCanvas(360), text, AppTextStyles.none, true)
  for (const [start, length] of [
    [position.x, size.width],
    [position.y, size.height],
  ] as const) {
    expect(start).toBeGreaterThanOrEqual(15)
    expect(start + length / 2).toBeCloseTo(180)
  }
  expect(textStyle!.fontSize).toBe(fontSize)
})
