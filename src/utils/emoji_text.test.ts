import { expect, test } from 'vitest'
import { getSubEmojiText, shortened, subStrings, visibleLength } from './emoji_text'

test.each([
  ['', ['']],
  ['abc[吃瓜]def', ['abc', '[吃瓜]', 'def']],
  ['a[xy]b[吃瓜]', ['a[xy]b', '[吃瓜]', '']],
  ['[[吃瓜]', ['[', '[吃瓜]', '']],
  ['[开心][哈哈', ['', '[开心]', '[哈哈']],
])('%j is cut at its emoji and conditions', (text, pieces) => {
  expect(subStrings(text)).toEqual(pieces)
})

test('an emoji or a condition counts as one character and is never cut', () => {
  expect(['[吃瓜][哈哈]x', 'ab[吃瓜]cd', '[开心]', '[]', '[xy]'].map(visibleLength)).toEqual([3, 5, 1, 2, 4])
  expect([0, 2, 3, 4, 10].map(count => getSubEmojiText('ab[吃瓜]cd', count))).toEqual([
    '',
    'ab',
    'ab[吃瓜]',
    'ab[吃瓜]c',
    'ab[吃瓜]cd',
  ])
  const mixed = ['a😀b', 'a🇨🇳b', 'a👨‍👩‍👧b', 'a❤️b', '一二三']
  expect(mixed.map(text => getSubEmojiText(text, 2))).toEqual(['a', 'a', 'a', 'a', '一二'])
  const emoji = '[哈哈]'.repeat(100)
  expect([shortened(emoji, 100), shortened(`${emoji}[哈哈]`, 100)]).toEqual([emoji, `${emoji}...`])
})
