import { expect, test } from 'vitest'
import { decryptByAES, encryptByAES } from './encrypt'

test.each([
  ['', 24],
  ['13800000000#1700000000', 44],
  ['\uFEFF你好，世界 😀'.repeat(20_000), 613_356],
])('a text comes back as it was', (text, length) => {
  const encrypted = encryptByAES(text)
  expect(decryptByAES(encrypted)).toBe(text)
  expect(encrypted).toHaveLength(length)
})

test.each(['AAAA', 'not base64!', 'AAAAAAAAAAAAAAAAAAAAAA=='])('%s is refused', damaged => {
  expect(() => decryptByAES(damaged)).toThrow()
})
