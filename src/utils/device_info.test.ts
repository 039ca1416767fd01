import { expect, test } from 'vitest'
import { installPhone } from '../channel/phone'
import { MemoryPhone } from '../host/memory/memory_phone'
import { DeviceInfo } from './device_info'

test('media need one permission up to Android 12, and one for each kind after it', async () => {
  const memoryPhone = new MemoryPhone()
  installPhone(memoryPhone)
  await DeviceInfo.init()
  expect(DeviceInfo.androidStoragePermission('photos')).toBe('photos')
  expect(DeviceInfo.androidInfoMap).toMatchObject({ platform: 'Android', systemVersion: '34' })
  memoryPhone.androidInfo = async () => ({ sdkInt: 32, board: '', id: '', model: '' })
  await DeviceInfo.init()
  expect(DeviceInfo.androidStoragePermission('photos')).toBe('storage')
})
