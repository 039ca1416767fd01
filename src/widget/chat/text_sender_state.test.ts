import { expect, test, vi } from 'vitest'
import { Draft } from '../text/draft'
import { TextSenderState } from './text_sender_state'

const many = (count: number) => '字'.repeat(count)

test.each([
  ['nothing', '', []],
  ['blanks', ' \n', [' \n']],
  ['too many characters', many(1001), [many(1000)]],
  ['an emoji beyond the limit', `${many(999)}[哈哈][吃瓜]`, [`${many(999)}[哈哈]`]],
])('sending %s', (_name, text, expected) => {
  const sent: unknown[] = []
  const sender = new TextSenderState().start({ draft: new Draft() }, result => sent.push(result))
  sender.edit(text, text.length)
  sender.send()
  expect(sent).toEqual(expected)
})

test('an "@" counts when it is typed or pasted, not when deleting uncovers it', () => {
  const onAt = vi.fn<() => void>()
  const sender = new TextSenderState().start({ draft: new Draft(), onAt })
  const counts = ['@', '@a', '@a b@', '@a b@c', '@a b@'].map(text => {
    sender.edit(text, text.length)
    return onAt.mock.calls.length
  })
  expect(counts).toEqual([1, 1, 2, 2, 2])
})
