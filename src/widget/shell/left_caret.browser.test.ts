import { beforeAll, expect, test } from 'vitest'
import { dropLeftCarets } from './left_caret'

beforeAll(dropLeftCarets)

function focused<Field extends HTMLElement>(html: string): Field {
  document.body.innerHTML = `<section>${html}</section><input value="next">`
  const field = document.querySelector<Field>('section > *')!
  field.focus()
  return field
}

const editable = '<div contenteditable="plaintext-only">你好</div>'
const cover = (field: Element) => (field.parentElement!.inert = true)

test.for([
  { name: 'an editable element that is removed', html: editable, leave: (field: Element) => field.remove() },
  { name: 'an editable element that is covered', html: editable, leave: cover },
  { name: 'a text area that is covered', html: '<textarea>你好</textarea>', leave: cover },
])('$name leaves no caret behind', async ({ html, leave }) => {
  const field = focused(html)
  expect(getSelection()!.type).toBe('Caret')
  leave(field)
  await expect.poll(() => getSelection()!.type).toBe('None')
})

test('a field finds its caret again, and the next field gets one', () => {
  const field = focused<HTMLTextAreaElement>('<textarea>你好吗</textarea>')
  field.setSelectionRange(1, 1)
  field.blur()
  field.focus()
  document.execCommand('insertText', false, '们')
  expect(field.value).toBe('你们好吗')
  document.querySelector('input')!.focus()
  expect(getSelection()!.type).toBe('Caret')
})
