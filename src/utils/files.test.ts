import { expect, test } from 'vitest'
import { installPhone, phone } from '../channel/phone'
import { MemoryPhone } from '../host/memory/memory_phone'
import { saveBytesToFile } from './files'

test('pictures saved within one millisecond are two files', async () => {
  installPhone(new MemoryPhone())
  const paths = await Promise.all([1, 2].map(byte => saveBytesToFile(new Uint8Array([byte]))))
  const contents = await Promise.all(paths.map(async path => (await phone().files.read(path)).bytes()))
  expect(contents).toEqual([new Uint8Array([1]), new Uint8Array([2])])
})
