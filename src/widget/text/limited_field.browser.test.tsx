import { render } from 'preact'
import { useState } from 'preact/hooks'
import { act } from 'preact/test-utils'
import { expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { LimitedField, type LimitedFieldProps } from './limited_field'
import type { LimitUnit } from './text_limit'

function show(preset: string, props: Pick<LimitedFieldProps, 'counts' | 'dropsBlanks'>) {
  const onDone = vi.fn<() => void>()
  const Owner = () => {
    const [value, onChange] = useState(preset)
    return (
      <p title={value}>
        <LimitedField label="名称" limit={4} {...props} {...{ value, onChange, onDone }} />
      </p>
    )
  }
  const root = document.body.appendChild(document.createElement('div'))
  render(<Owner />, root)
  const field = root.querySelector('input')!
  const fire = (event: Event) => act(() => void field.dispatchEvent(event))
  /** A bar in the text stands for the caret. */
  const edit = (text: string) => {
    field.value = text.replace('|', '')
    field.setSelectionRange(text.indexOf('|'), text.indexOf('|'))
    return fire(new InputEvent('input'))
  }
  return { field, fire, edit, onDone, told: () => root.querySelector('p')!.title }
}

test.each<[LimitUnit, string, string, string]>([
  ['characters', '', '一二三四五|', '一二三四|'],
  ['characters', '', '👨‍👩‍👧😀😀😀😀|', '👨‍👩‍👧😀😀😀|'],
  ['characters', '一二三', '一甲乙|二三', '一甲|二三'],
  ['characters', '一二三四五六', '一|三四五六', '一|三四五'],
  ['codeUnits', '', '😀😀😀|', '😀😀|'],
  ['codeUnits', '一二三', '一二三😀|', '一二三|'],
])('counting %s, "%s" edited to "%s" becomes "%s"', async (counts, preset, edited, kept) => {
  const { field, edit, told } = show(preset, { counts })
  expect(field.value).toBe(preset)
  await edit(edited)
  const text = kept.replace('|', '')
  expect([field.value, told(), field.selectionEnd]).toEqual([text, text, kept.indexOf('|')])
})

test('the blanks and hidden marks of a copied code take nobody’s place', async () => {
  const { field, edit, told } = show('', { dropsBlanks: true })
  await edit('\u202d12 3| 45\n')
  expect([field.value, told(), field.selectionEnd]).toEqual(['1234', '1234', 3])
  await edit('+86 12-3|4')
  expect([field.value, told(), field.selectionEnd]).toEqual(['1234', '1234', 3])
})

test('a composition is neither cut nor does its Enter count', async () => {
  const { field, fire, edit, onDone, told } = show('一二三', {})
  await fire(new CompositionEvent('compositionstart'))
  await edit('一二三ni hao|')
  await fire(new KeyboardEvent('keydown', { key: 'Enter', keyCode: 229, isComposing: true }))
  expect([field.value, onDone.mock.calls.length]).toEqual(['一二三ni hao', 0])
  await edit('一二三你好|')
  await fire(new CompositionEvent('compositionend'))
  await fire(new KeyboardEvent('keydown', { key: 'Enter' }))
  expect([field.value, told(), onDone.mock.calls.length]).toEqual(['一二三你', '一二三你', 1])
})

test('the action key counts while a phone’s keyboard composes a Latin word, which is cut first', async () => {
  const { field, fire, onDone, told } = show('', {})
  const taken: string[] = []
  onDone.mockImplementation(() => void taken.push(field.value))
  field.focus()
  const text = 'lixiaoyu'
  await cdp().send('Input.imeSetComposition', {
    text,
    selectionStart: text.length,
    selectionEnd: text.length,
  })
  expect(field.value).toBe(text)
  await fire(new KeyboardEvent('keydown', { key: 'Enter', keyCode: 13, isComposing: true }))
  expect([taken, told()]).toEqual([['lixi'], 'lixi'])
})
