// Who gets into a group, back to somebody, or to hear something, and who doesn't.
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ChatType } from '../src/model/enum/chat_type'
import { AISpeakerType, NotificationType, ObjectType, SessionType } from '../src/model/enum/enums'
import type { JsonMap } from '../src/model/json'
import { soon } from '../src/testing/waiting'
import { startSandbox } from './server'
import { TestPhone } from './test_phone'

let anna: TestPhone
let ben: TestPhone
let carl: TestPhone

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const sandbox = await startSandbox({ seed: 5, speed: 50 })
  onTestFinished(() => sandbox.close())
  const signIn = (name: string) => new TestPhone(sandbox.url).signIn(`${name}@example.com`)
  ;[anna, ben, carl] = [await signIn('anna'), await signIn('ben'), await signIn('carl')]
  anna.listen()
  onTestFinished(() => anna.hangUp())
})

const block = (by: TestPhone, { id }: TestPhone) => by.call('/blacklist/add_blacklist', { userIds: [id] })
const close = (phone: TestPhone) => phone.call('/user/logout_email_user_account', { verifyCode: '123456' })
const sayingOf = async (by: TestPhone, path: string, body: object) => (await by.request(path, body)).msg

interface Group {
  id: string
  leaderId: string
  memberIds: string[]
}
async function groupOf(leader: TestPhone, ...members: TestPhone[]): Promise<string> {
  const memberIds = members.map(({ id }) => id)
  return (await leader.call<{ chatGroup: Group }>('/chat_group/add', { memberIds })).chatGroup.id
}
const detail = async (by: TestPhone, chatGroupId: string) =>
  (await by.call<{ chatGroup: Group }>('/chat_group/get_detail', { chatGroupId })).chatGroup
/** From now on the leader decides who comes in. */
const guard = (leader: TestPhone, chatGroupId: string) =>
  leader.call('/chat_group/set_need_confirm_invitation', { chatGroupId, needConfirmInvitation: 1 })

async function codeOf(by: TestPhone, chatGroupId: string) {
  const { url } = await by.call<{ url: string }>('/chat_group/get_profile_url', { chatGroupId })
  return { url, profileId: new URL(url).searchParams.get('code') }
}
const isExpired = async (reader: TestPhone, { url, profileId }: Awaited<ReturnType<typeof codeOf>>) => {
  const scanned = (await (await fetch(url, { headers: { authorization: reader.token } })).json()) as JsonMap
  const joined = await sayingOf(reader, '/chat_group/join_from_qrcode', { profileId })
  return [scanned.msg, joined].every(msg => msg === '二维码已失效')
}

test('who was blocked finds no way back: by no group, no code, and no 一键添加', async () => {
  const bens = await groupOf(ben, carl)
  const code = await codeOf(anna, await groupOf(anna, carl))
  await anna.call('/friend/delete_friend', { deleteUserID: ben.id })
  await block(anna, ben)

  const refusal = expect.stringMatching(/^无法邀请.+加入群聊$/)
  const memberIds = [carl.id, anna.id]
  expect(await sayingOf(ben, '/chat_group/add', { memberIds })).toEqual(refusal)
  expect(await sayingOf(ben, '/chat_group/add_members', { chatGroupId: bens, memberIds })).toEqual(refusal)
  expect(await isExpired(ben, code)).toBe(true)

  await anna.call('/friend/add_friend_f_recommend_users')
  const { users } = await anna.call<{ users: JsonMap[] }>('/friend/get_friends')
  expect(users.map(({ id }) => id)).not.toContain(ben.id)
})

test('a leader who closes the account is followed by the oldest member who is still there', async () => {
  const chatGroupId = await groupOf(anna, ben, carl)
  await close(ben)
  await close(anna)
  expect(await detail(carl, chatGroupId)).toMatchObject({ leaderId: carl.id, memberIds: [carl.id] })
})

test('whom somebody has invited who left since comes in by the leader, unless the account is closed', async () => {
  const chatGroupId = await groupOf(anna, ben)
  await guard(anna, chatGroupId)
  const demoFriend = (await ben.call<{ users: JsonMap[] }>('/friend/get_friends')).users[1]!.id
  await ben.call('/chat_group/add_members', { chatGroupId, memberIds: [carl.id, demoFriend] })
  await ben.call('/chat_group/exit', { chatGroupId })
  await close(carl)
  const request = await soon(() => {
    const all = anna.pushes.flatMap(({ data }) => (data.notifications ?? []) as JsonMap[])
    const kind = NotificationType.InviteChatGroupMembersRequest
    const found = all.find(({ notificationType }) => notificationType === kind)
    expect(found).toBeDefined()
    return found!
  })
  await anna.call('/chat_group/accept_request', { notificationId: request.id })
  expect((await detail(anna, chatGroupId)).memberIds).toEqual([anna.id, demoFriend])
  const invitation = { chatType: ChatType.InviteChatGroupMembers, sender: { id: anna.id } }
  await soon(() =>
    expect(anna.pushes.flatMap(({ data }) => (data.chats ?? []) as JsonMap[]).at(-1)).toMatchObject(
      invitation,
    ),
  )
})

test('a group’s code is good while its owner is a member and the group lasts, and keeps no member waiting', async () => {
  const chatGroupId = await groupOf(anna, ben)
  await guard(anna, chatGroupId)
  const [annas, bens] = [await codeOf(anna, chatGroupId), await codeOf(ben, chatGroupId)]
  const join = (by: TestPhone) => by.call('/chat_group/join_from_qrcode', { profileId: annas.profileId })
  expect(await join(ben)).toMatchObject({ needConfirmInvitation: false })
  expect(await join(carl)).toMatchObject({ needConfirmInvitation: true })
  // He is inside already: whom the owner has blocked since is told nothing else.
  await block(anna, ben)
  expect(await isExpired(ben, annas)).toBe(false)
  await ben.call('/chat_group/exit', { chatGroupId })
  expect([await isExpired(carl, bens), await isExpired(carl, annas)]).toEqual([true, false])
  await anna.call('/chat_group/dissolution', { chatGroupId })
  expect(await isExpired(carl, annas)).toBe(true)
})

test('who has left a group can collect what was written while he was there, and nothing later', async () => {
  const chatGroupId = await groupOf(anna, ben)
  const write = async (text: string) => {
    const { requestId } = await anna.call('/user/get_publish_permission')
    const body = { sessionId: chatGroupId, sessionType: SessionType.Group, text, requestId }
    return (await anna.call<{ chat: { id: string } }>('/chat/add_text_chat', body)).chat.id
  }
  const earlier = await write('周六八点')
  await ben.call('/chat_group/exit', { chatGroupId })
  // Times are whole seconds.
  await new Promise(resolve => setTimeout(resolve, 1000))
  const later = await write('改到九点')
  const collect = async (objectId: string) =>
    (await ben.request('/collection/add_collection', { objectId, objectType: ObjectType.Chat })).code
  expect([await collect(earlier), await collect(later)]).toEqual([0, 6050])
})

test.each([
  ['was blocked', block, '消息已被对方拒收'],
  ['has a friend who closed the account', close, '该账号已注销'],
])('who %s still hears what the two have said in a topic, and can end it', async (_, part, refusal) => {
  const session = { sessionId: anna.id, sessionType: 1 }
  const { topic } = await ben.call<{ topic: JsonMap }>('/topic/start_session_topic', session)
  await part(anna, ben)
  const inTopic = { ...session, topicId: topic.id }
  expect(await ben.call('/topic/get_session_topic_chats', inTopic)).toMatchObject({ chats: [] })
  expect(await sayingOf(ben, '/topic/add_session_topic_ai_chat', inTopic)).toBe(refusal)
  await ben.call('/topic/stop_session_topic', session)
  const over = { is_on_topic_mode: false, topic: { id: topic.id } }
  expect(await ben.call('/topic/check_session_topic_mode', session)).toMatchObject(over)
  expect(await sayingOf(ben, '/topic/start_session_topic', session)).toBe(refusal)
  expect(await sayingOf(carl, '/topic/get_session_topic_chats', inTopic)).toBe('话题不存在')
})

test('a private voice is listed to its owner alone', async () => {
  type Voices = { speakers: { user: { id: string } }[] }
  const ownersFor = async (reader: TestPhone) => {
    const body = { modelType: AISpeakerType.User, page: 1, size: 50 }
    const { speakers } = await reader.call<Voices>('/speaker/get_spks', body)
    return speakers.map(({ user }) => user.id)
  }
  expect(await ownersFor(anna)).toContain(anna.id)
  expect(await ownersFor(ben)).not.toContain(anna.id)
})

test('a closed account is found by nobody, and its public voice speaks no more', async () => {
  await anna.call('/user/update_user_name', { name: '安娜' })
  const { userSpeakers } = await anna.call<{ userSpeakers: JsonMap[] }>('/speaker/get_head_spks')
  const speakerId = userSpeakers.at(-1)!.id
  await anna.call('/speaker/set_spk_is_public', { speakerId, isPublic: true })
  const search = () => ben.call<{ users: JsonMap[] }>('/user/search_user', { key: '安娜' })
  const use = () => ben.request('/speaker/use_spk', { speakerId })
  expect([(await search()).users.length, (await use()).code]).toEqual([1, 0])
  await close(anna)
  expect([(await search()).users.length, (await use()).code]).toEqual([0, 6300])
})
