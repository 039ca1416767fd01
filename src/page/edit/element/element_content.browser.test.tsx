import { render } from 'preact'
import { expect, test } from 'vitest'
import { AppTextStyles } from '../../../model/custom_text_style'
import { RenderElement } from '../../../model/render_element'
import { InnerTextView } from './element_content'

test('a text is as wide over the video as in it, however the page spaces its letters', () => {
  const element = RenderElement.of({
    text: '你好 zelmar',
    textStyle: AppTextStyles.whiteBlack,
    size: { width: 200, height: 40 },
  })
  const drawn = (letterSpacing: string) => {
    const place = document.body.appendChild(document.createElement('div'))
    render(
      <div style={{ letterSpacing }}>
        <InnerTextView element={element} />
      </div>,
      place,
    )
    return place.querySelector('canvas')!.toDataURL()
  }
  expect(drawn('3px')).toBe(drawn('0'))
})
