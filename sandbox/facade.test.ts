import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { installPhone } from '../src/channel/phone'
import { MemoryPhone } from '../src/host/memory/memory_phone'
import { ComplaintType, ObjectType, OSSPutType } from '../src/model/enum/enums'
import { HttpApi } from '../src/net/http_api'
import { configuration } from '../src/utils/configuration'
import { PreferenceData } from '../src/utils/preferences'
import { routes } from './api'
import { startSandbox, type RunningSandbox } from './server'
import { read } from './test_reply'
import { upload } from './test_user'

let sandbox: RunningSandbox

beforeAll(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  installPhone(new MemoryPhone())
  sandbox = await startSandbox({ seed: 3 })
  configuration.apiOrigin = sandbox.url
})
afterAll(() => sandbox.close())

test('whatever the app can ask for has a route', () => {
  const endpoints = [...Object.values(HttpApi), ...Object.values(HttpApi.chatEndpoints)]
  const paths = endpoints.flatMap(endpoint => ('path' in endpoint ? [endpoint.path] : []))
  expect(paths.length).toBeGreaterThan(200)
  expect(paths.filter(path => !routes.has(path))).toEqual([])
})

test('the app can read every reply about people and the account', async () => {
  const email = 'anna@example.com'
  await read(HttpApi.tempLogin())
  await read(HttpApi.sendLoginEmail({ email }))
  const signIn = await read(HttpApi.emailLogin({ email, verifyCode: '123456' }))
  PreferenceData.saveToken(signIn.token)
  const { id } = signIn.user
  await read(HttpApi.autoLogin())
  await read(HttpApi.check())
  await read(HttpApi.addException({ content: 'Oops' }))
  expect((await read(HttpApi.getQuestions())).questions[0]!.answer).not.toBe('')
  const { invitationCode } = await read(HttpApi.genInvitationCode())
  await read(HttpApi.invitationCodeState({ invitationCode }))

  const { friends } = await read(HttpApi.getFriends())
  const friendId = friends.find(({ name }) => name === '张三')!.id
  await read(HttpApi.getModifyFriends({ friendIds: [] }))
  await read(HttpApi.remarkFriend({ friendId, remark: '老张' }))
  expect((await read(HttpApi.getFriendRemarks())).remarks.get(friendId)).toBe('老张')
  const stranger = (await read(HttpApi.searchUser({ key: '孙悦' }))).users[0]!
  expect((await read(HttpApi.addFriend({ friendId: stranger.id }))).isNeedVerify).toBe(true)
  await read(HttpApi.addFriendRequest({ friendId: stranger.id, description: '' }))
  await read(HttpApi.getRecommendUsers())
  await read(HttpApi.addFriendFromRecommendUsers())
  await read(HttpApi.deleteFriend({ deleteUserID: friendId }))
  await read(HttpApi.setAddFriendNeedVerify({ needVerify: true }))
  expect((await read(HttpApi.getAddFriendNeedVerify())).needVerify).toBe(true)

  await read(HttpApi.addBlacklist({ userIds: [friendId] }))
  expect((await read(HttpApi.getBlacklist())).users.map(user => user.id)).toEqual([friendId])
  await read(HttpApi.deleteBlacklist({ userId: friendId }))
  const members = { groupName: '家人', memberIds: [friendId] }
  const { group } = await read(HttpApi.addGroupAndMembers(members))
  await read(HttpApi.updateGroup({ ...members, groupId: group.id }))
  await read(HttpApi.getGroupMembers({ groupId: group.id, memberIds: [friendId] }))
  expect((await read(HttpApi.getGroupsWithMembers())).groups.at(-1)).toMatchObject({ name: '家人' })
  await read(HttpApi.deleteGroup({ groupId: group.id }))

  const { url } = await read(HttpApi.getUserProfileUrl({ userId: id }))
  expect(await read(HttpApi.getQRCodeResultByProfileUrl(url))).toMatchObject({ objectType: ObjectType.User })
  await read(
    HttpApi.addComplaint({
      objectId: friendId,
      objectType: ObjectType.User,
      complaintType: ComplaintType.Fake,
      deviceInfo: '',
    }),
  )
  await read(HttpApi.getMessageSetting())
  await read(HttpApi.setShowInAppNotification({ show: false }))
  expect((await read(HttpApi.getMessageSetting())).showInAppNotification).toBe(0)
  await read(HttpApi.setMaxMediaLike({ maxNum: 5000 }))
  expect((await read(HttpApi.getMediaSetting())).maxMediaLike).toBe(5000)
})

test('a profile is filled in, shown to others, and closed with its account', async () => {
  const phoneNumber = '13800138000'
  const { token, user } = await read(HttpApi.login({ phoneNumber, verifyCode: '123456' }))
  PreferenceData.saveToken(token)
  await read(HttpApi.updateUserName({ name: '小明' }))
  await read(HttpApi.updateUserGender({ gender: 3 }))
  await read(HttpApi.updateUserBirthday({ birthday: 636595200 }))
  await read(HttpApi.updateUserLocation({ area: '北京', district: '' }))
  await read(HttpApi.updateUserUID({ uid: 'xiao_ming' }))
  const { basePath, requestId: grantId } = await upload([OSSPutType.UserAvatar], { image: 'picture' })
  const changed = await read(HttpApi.updateUserAvatar({ avatar: `${basePath}/image`, requestId: grantId }))
  expect(changed.user).toMatchObject({ name: '小明', uid: 'xiao_ming', area: '北京', isProfileEmpty: false })

  const newNumber = '13900139000'
  await read(HttpApi.sendVerifyChangePhoneNumberCode())
  const { requestId } = await read(HttpApi.verifyChangePhoneNumber({ verifyCode: '1234' }))
  await read(HttpApi.sendChangePhoneNumberCode({ requestId, phoneNumber: newNumber }))
  await read(HttpApi.changePhoneNumber({ phoneNumber: newNumber, verifyCode: '1234' }))
  expect(await read(HttpApi.getUserLoginInfo())).toMatchObject({ email: '', phoneNumber: newNumber })
  const { records } = await read(HttpApi.getLatestLoginRecords())
  await read(HttpApi.deleteLoginRecord({ uuid: records[0]!.uuid }))

  await read(HttpApi.logoutUserAccount({ verifyCode: '123456' }))
  expect((await HttpApi.check()).code).toBe(3001)
  const other = await read(HttpApi.login({ phoneNumber: newNumber, verifyCode: '123456' }))
  expect(other.user.id).not.toBe(user.id)
  PreferenceData.saveToken(other.token)
  expect(await read(HttpApi.getUserProfile({ friendId: user.id }))).toMatchObject({
    isFriend: false,
    message: '该账号已注销',
  })
})
