import { expect, test } from 'vitest'
import { generateMd5 } from './md5'

test('a conversation finds its table again by the hash of its id', () => {
  expect(generateMd5('你好')).toBe('7eca689f0d3389d9dea66ae112e5cfd7')
})
