import { expect, test } from 'vitest'
import { installPhone } from '../channel/phone'
import { MemoryPhone } from '../host/memory/memory_phone'
import { account } from '../model/account'
import { User } from '../model/user'
import { PreferenceData } from './preferences'

test('sign-out leaves the phone’s own entries and nothing of the user', () => {
  installPhone(new MemoryPhone())
  PreferenceData.setDeviceUUID()
  const uuid = PreferenceData.deviceUUID.getValue()
  const user = User.of({ id: 'u1234abcd', name: '张三' })
  PreferenceData.saveToken('t')
  PreferenceData.saveUserInfo(user)
  PreferenceData.loadLoginUser()
  PreferenceData.saveAIActorNoAudioSettings('a1', true)
  PreferenceData.saveAIActorNoAudioSettings('a2', false)
  PreferenceData.imagePlaySeconds.setVal(9)
  account.topIds = PreferenceData.chatSessionTopIds.getValue()
  account.topIds.push('s1')
  expect(PreferenceData.loginUser).toEqual(user)
  expect(PreferenceData.aiActorNoAudioSettings.getValue()).toBe('{"a1":true,"a2":false}')

  const isSameAccount = account.watch()
  PreferenceData.cleanUserInfo()
  PreferenceData.setDeviceUUID()

  expect(isSameAccount()).toBe(false)
  expect(PreferenceData.deviceUUID.getValue()).toBe(uuid)
  expect(PreferenceData.isLogin()).toBe(false)
  expect([PreferenceData.loginUser, PreferenceData.getUserInfo()]).toEqual([undefined, undefined])
  expect(PreferenceData.aiActorNoAudioSettings.getValue()).toBe('{}')
  expect(PreferenceData.imagePlaySeconds.getValue()).toBe(3)
  expect([account.topIds, PreferenceData.chatSessionTopIds.getValue()]).toEqual([[], []])
})
