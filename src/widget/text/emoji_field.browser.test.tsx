import { render } from 'preact'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { cdp, userEvent } from 'vitest/browser'
import { Draft } from './draft'
import { EmojiField } from './emoji_field'

let root: HTMLElement
let draft: Draft

const field = () => root.firstElementChild!
const pictures = () => [...field().querySelectorAll('img')].map(({ alt }) => alt)

function draw(wantsFocus = true) {
  const onEdit = (text: string, caret: number) => {
    draft.edit(text, caret)
    draw()
  }
  render(<EmojiField {...{ draft, onEdit, wantsFocus }} hint="请输入..." maxLines={3} />, root)
}

function show(text: string) {
  draft.set(text)
  draw()
}

const paste = (text: string) => cdp().send('Input.insertText', { text })

/** As a pinyin keyboard does: letter by letter, then the character in their place. */
async function compose(letters: string, character: string) {
  for (let end = 1; end <= letters.length; end++)
    await cdp().send('Input.imeSetComposition', {
      text: letters.slice(0, end),
      selectionStart: end,
      selectionEnd: end,
    })
  await paste(character)
}

beforeEach(async () => {
  root = document.body.appendChild(document.createElement('div'))
  draft = new Draft()
  draw()
  await userEvent.click(field())
})
afterEach(() => {
  render(null, root)
  root.remove()
})

test('pinyin beside pictures leaves no letters behind', async () => {
  await compose('ni', '你')
  draft.insert('[哈哈]')
  draw()
  await compose('hao', '好')
  await compose('chigua', '[吃瓜]')
  await compose('a', '啊')
  expect([draft.text, pictures()]).toEqual(['你[哈哈]好[吃瓜]啊', ['[哈哈]', '[吃瓜]']])
})

test('pasted emoji become pictures, which Backspace takes whole; other brackets stay text', async () => {
  await paste('[开心][吃瓜\n好[哈哈]')
  expect([draft.text, pictures()]).toEqual(['[开心][吃瓜\n好[哈哈]', ['[哈哈]']])
  await userEvent.keyboard('{Backspace}')
  expect(draft.text).toBe('[开心][吃瓜\n好')
})

test('line breaks count once, and an emptied field is empty', async () => {
  show('[哈哈]')
  const texts = []
  for (const key of ['{Enter}', '{Enter}', 'a', ...Array<string>(4).fill('{Backspace}'), '{Enter}']) {
    await userEvent.keyboard(key)
    texts.push(draft.text)
  }
  expect(texts).toEqual([
    '[哈哈]\n',
    '[哈哈]\n\n',
    '[哈哈]\n\na',
    '[哈哈]\n\n',
    '[哈哈]\n',
    '[哈哈]',
    '',
    '\n',
  ])
})

test('a keyboard may send its line breaks as text', async () => {
  for (const text of ['\n', 'a', '\n', '\n', '[哈哈]\n', 'b']) await paste(text)
  await userEvent.keyboard('{ArrowLeft}')
  for (const text of ['c\n\nd', 'e']) await paste(text)
  expect(draft.text).toBe('\na\n\n[哈哈]\nc\n\ndeb')
})

test('the caret outlasts the focus, and inserting doesn’t bring the focus back', async () => {
  show('a[吃瓜]b')
  const picture = field().querySelector('img')
  await userEvent.keyboard('{ArrowLeft}')
  await expect.poll(() => draft.caret).toBe(5)
  draw(false)
  draft.insert('[哈哈]')
  draw(false)
  expect(document.activeElement).not.toBe(field())
  expect(field().querySelector('img')).toBe(picture)
  draw()
  await userEvent.keyboard('c')
  expect(draft.text).toBe('a[吃瓜][哈哈]cb')
})
