import { afterEach, beforeEach, expect, test } from 'vitest'
import { ChatType } from '../src/model/enum/chat_type'
import {
  AudioType,
  CollectionType,
  MediaPermissionType,
  NotificationType,
  ObjectType,
  OSSPutType,
  SessionType,
} from '../src/model/enum/enums'
import { MQTTMessageType, SessionChat, SessionNotification } from '../src/model/push_message'
import { HttpApi } from '../src/net/http_api'
import { soon, until } from '../src/testing/waiting'
import type { RunningSandbox } from './server'
import { read } from './test_reply'
import { speakIn, startForApp, TestUser, Unasked, upload } from './test_user'

let sandbox: RunningSandbox
let anna: TestUser
let ben: TestUser
const unasked = new Unasked()

beforeEach(async () => {
  sandbox = await startForApp()
  anna = await new TestUser(sandbox.url).signIn('anna@example.com')
  ben = await new TestUser(sandbox.url).signIn('ben@example.com')
  anna.listen()
  ben.listen()
  anna.takeOver()
})
afterEach(async () => {
  await unasked.note(sandbox.url)
  anna.hangUp()
  ben.hangUp()
  await sandbox.close()
})

const chatsOf = (user: TestUser) =>
  user.heard(MQTTMessageType.PushChat, SessionChat).flatMap(({ chats }) => chats)
const kindsOf = (user: TestUser, sessionId: string) =>
  chatsOf(user)
    .filter(chat => chat.sessionId === sessionId)
    .map(({ chatType }) => chatType)

test('messages of every kind reach both people, with their files under the message', async () => {
  const session = { sessionId: ben.id, sessionType: SessionType.User }
  const atUsers = new Map<string, string>()
  const { requestId } = await upload()
  const written = await read(HttpApi.addChat(ChatType.Text, { ...session, text: '在吗？', requestId }))
  expect(await HttpApi.addChat(ChatType.Text, { ...session, text: '在吗？', requestId })).toMatchObject({
    code: 6011,
  })

  const picture = await upload([OSSPutType.ChatWithImage], { image: 'picture' })
  const image = { imagePath: `${picture.basePath}/image`, width: 3, height: 4, size: 7 }
  const shown = await read(
    HttpApi.addChat(ChatType.Image, { ...session, image, requestId: picture.requestId }),
  )
  const film = await upload([OSSPutType.ChatWithVideo], { 'video/video.mp4': 'film', 'video/cover': 'cover' })
  const video = {
    videoPath: `${film.basePath}/video/video.mp4`,
    coverPath: `${film.basePath}/video/cover`,
    duration: 5_000_000,
    width: 9,
    height: 16,
  }
  const filmed = await read(HttpApi.addChat(ChatType.Video, { ...session, video, requestId: film.requestId }))
  const said = await read(HttpApi.addAIAudioChat({ ...session, ...(await speakIn(anna, 1)), atUsers }))
  await read(HttpApi.addChat(ChatType.Condition, session))
  expect(await HttpApi.addChat(ChatType.Audio, session)).toMatchObject({ code: 6021 })
  const stolen = { ...image, imagePath: `${film.basePath}/video/cover` }
  const { requestId: other } = await upload([OSSPutType.ChatWithImage])
  expect((await HttpApi.addChat(ChatType.Image, { ...session, image: stolen, requestId: other })).code).toBe(
    6020,
  )

  const sent = [written.chat, shown.chat, filmed.chat, said.chat]
  for (const user of [anna, ben])
    await soon(() =>
      expect(chatsOf(user).filter(({ id }) => sent.some(chat => chat.id === id))).toHaveLength(4),
    )
  for (const chat of sent) {
    expect(chat).toMatchObject({ isSender: true, isValidChatMessage: true, isExpired: false })
    expect(chat.chatUser?.id).toBe(ben.id)
  }
  const folder = (index: number) => `d/${anna.id}/c/${sent[index]!.id}/`
  expect(shown.chat.image?.thumbnailPath).toMatch(new RegExp(`^${folder(1)}.*thumbnail`))
  expect(filmed.chat.video?.videoPath).toBe(`${folder(2)}video/video.mp4`)
  expect(said.chat.audio).toMatchObject({ audioPath: `${folder(3)}audio/audio`, duration: 1_000_000 })

  ben.takeOver()
  expect((await HttpApi.withdrawChat({ ...session, chatId: written.chat.id })).code).toBe(6032)
  anna.takeOver()
  await read(HttpApi.withdrawChat({ ...session, chatId: written.chat.id }))
  await soon(() =>
    expect(chatsOf(ben).at(-1)).toMatchObject({ chatType: ChatType.Withdraw, content: written.chat.id }),
  )
})

test('a group follows its members from the first invitation to its end', async () => {
  const friendId = (await read(HttpApi.getFriends())).friends.find(({ name }) => name === '张三')!.id
  const { chatGroup } = await read(HttpApi.addChatGroup({ memberIds: [friendId] }))
  const chatGroupId = chatGroup.id
  expect(chatGroup.memberIds).toEqual([anna.id, friendId])
  const added = await read(HttpApi.addChatGroupMembers({ chatGroupId, memberIds: [ben.id] }))
  expect(added.memberIds).toEqual([anna.id, friendId, ben.id])

  await read(HttpApi.setChatGroupName({ chatGroupId, name: '爬山' }))
  // The first of these clears nothing, which nobody need be told.
  for (const announcement of ['', '周六八点', ''])
    await read(HttpApi.setChatGroupAnnouncement({ chatGroupId, announcement }))
  const managers = await read(HttpApi.addChatGroupManagers({ chatGroupId, managerIds: [ben.id] }))
  const named = await read(HttpApi.setChatGroupNickname({ chatGroupId, nickname: '队长' }))
  expect([managers.managerIds, named.nicknames.get(anna.id)]).toEqual([[ben.id], '队长'])
  await read(HttpApi.setChatGroupRemark({ chatGroupId, remark: '山友' }))
  expect((await read(HttpApi.getChatGroupRemarks())).remarks.get(chatGroupId)).toBe('山友')

  // Each list that changed got a new version, and the members were told.
  const detail = (await read(HttpApi.getChatGroupDetail({ chatGroupId }))).chatGroup
  const { membersVersion, managersVersion, nicknamesVersion } = detail
  const versions = { chatGroupId, membersVersion, managersVersion, nicknamesVersion }
  await soon(() => {
    const changes = ben.heard(MQTTMessageType.PushModifyChatGroup, SessionNotification)
    expect(JSON.parse(changes.at(-1)!.notifications[0]!.content)).toEqual(versions)
  })
  const known = { chatGroupId, memberIds: [anna.id, 'gone'], managerIds: ['gone'] }
  const members = await read(HttpApi.getChatGroupModifyMembers(known))
  expect(members).toMatchObject({
    addMemberIds: [friendId, ben.id],
    removeMemberIds: ['gone'],
    membersVersion,
  })
  const leaders = await read(HttpApi.getChatGroupModifyManagers(known))
  expect(leaders).toMatchObject({ addManagerIds: [ben.id], removeManagerIds: ['gone'], managersVersion })
  expect(await read(HttpApi.getChatGroupNicknames({ chatGroupId }))).toMatchObject({ nicknamesVersion })

  // Whoever scans the code waits until somebody with the right to do so lets them in.
  await read(HttpApi.setChatGroupNeedInvitationConfirm({ chatGroupId, needConfirmInvitation: true }))
  const { url } = await read(HttpApi.getChatGroupProfileUrl({ chatGroupId }))
  const carl = (await new TestUser(sandbox.url).signIn('carl@example.com')).takeOver()
  const scanned = await read(HttpApi.getQRCodeResultByProfileUrl(url))
  expect(scanned).toMatchObject({
    objectType: ObjectType.ChatGroup,
    object: { chatGroup: { totalMemberCount: 3 } },
  })
  const { profileId } = scanned.object as { profileId: string }
  expect(await read(HttpApi.joinChatGroupFromQRCode({ profileId }))).toMatchObject({
    needConfirmInvitation: true,
  })
  ben.takeOver()
  const request = await until(
    () => ben.heard(MQTTMessageType.PushNotifications, SessionNotification).at(-1)?.notifications[0],
  )
  expect(request.notificationType).toBe(NotificationType.JoinChatGroupByQRCodeRequest)
  const accepted = await read(HttpApi.acceptChatGroupRequest({ notificationId: request.id }))
  expect(accepted.memberIds).toContain(carl.id)

  const withLeader = await HttpApi.removeChatGroupMembers({ chatGroupId, memberIds: [carl.id, anna.id] })
  expect(withLeader.msg).toBe('不能移除群主')
  const left = await read(HttpApi.removeChatGroupMembers({ chatGroupId, memberIds: [carl.id] }))
  expect(left.memberIds).toEqual([anna.id, friendId, ben.id])
  expect((await HttpApi.dissolutionChatGroup({ chatGroupId })).code).toBe(6193)
  anna.takeOver()
  await read(HttpApi.removeChatGroupManagers({ chatGroupId, managerIds: [ben.id] }))
  await read(HttpApi.setChatGroupLeader({ chatGroupId, leaderId: ben.id }))
  await read(HttpApi.exitChatGroup({ chatGroupId }))
  expect((await HttpApi.getChatGroupDetail({ chatGroupId })).code).toBe(6191)
  ben.takeOver()
  await read(HttpApi.dissolutionChatGroup({ chatGroupId }))
  expect((await HttpApi.getChatGroupDetail({ chatGroupId })).code).toBe(6190)
  await soon(() =>
    expect(kindsOf(ben, chatGroupId)).toEqual([
      ChatType.InviteChatGroupMembers,
      ChatType.SetChatGroupName,
      ChatType.SetChatGroupAnnouncement,
      // Nothing is published, and yet the members' phones have to know.
      ChatType.System,
      ChatType.SetChatGroupManagers,
      ChatType.JoinChatGroupFromQRCodeChatContent,
      ChatType.RemoveChatGroupManagersChatContent,
      ChatType.SetChatGroupLeader,
      ChatType.DissolutionChatGroup,
    ]),
  )
  for (const chat of chatsOf(ben)) expect(chat.chatContent).not.toContain('当前版本')
})

test('one topic at a time runs in a conversation, and its voices stay together', async () => {
  const session = { sessionId: ben.id, sessionType: SessionType.User }
  const seenByBen = { ...session, sessionId: anna.id }
  const { topic } = await read(HttpApi.startSessionTopic(session))
  expect([topic.sessionId, topic.targetUserId].sort()).toEqual([anna.id, ben.id].sort())
  expect((await HttpApi.startSessionTopic(session)).code).toBe(6401)

  const topicId = topic.id
  const spoken = []
  const atUsers = new Map<string, string>()
  for (let count = 0; count < 3; count++) {
    const voice = await speakIn(anna, 1)
    spoken.push(
      (await read(HttpApi.addSessionTopicAIChat({ ...session, ...voice, topicId, atUsers }))).chat.id,
    )
  }
  await soon(() =>
    expect(ben.pushes.filter(({ type }) => type === MQTTMessageType.NewSessionTopicChats)).toHaveLength(3),
  )
  ben.takeOver()
  expect((await read(HttpApi.checkSessionTopicMode(seenByBen))).topic?.id).toBe(topicId)
  const first = await read(
    HttpApi.getSessionTopicChats({ ...seenByBen, topicId, size: 2, isPrevious: false }),
  )
  const { lastScore } = first
  const rest = await read(
    HttpApi.getSessionTopicChats({ ...seenByBen, topicId, lastScore, isPrevious: false }),
  )
  expect([...first.chats, ...rest.chats].map(({ id }) => id)).toEqual(spoken)
  expect([first.noMoreData, rest.noMoreData]).toEqual([false, true])

  await read(HttpApi.setSessionTopicIsPublic({ topicId, isPublic: true }))
  expect((await read(HttpApi.stopSessionTopic(seenByBen))).topic).toMatchObject({
    isOver: 1,
    endUser: { id: ben.id },
  })
  expect(await read(HttpApi.checkTopicMode({ ...seenByBen, topicId }))).toMatchObject({
    isOnTopicMode: false,
  })
  expect((await read(HttpApi.getSessionTopics(seenByBen))).topics).toHaveLength(1)
  const expected = [ChatType.StartSessionTopic, ChatType.SetSessionTopicPublic, ChatType.StopSessionTopic]
  await soon(() => {
    const notices = chatsOf(anna).filter(({ chatType }) => expected.includes(chatType))
    expect(notices.map(({ chatType }) => chatType)).toEqual(expected)
  })
})

test('posts are paged without gaps, each shown to those who may see it', async () => {
  const ids: string[] = []
  const readers = new Set<MediaPermissionType>()
  for (let lastScore = '', noMoreData = false; !noMoreData;) {
    const next = await read(HttpApi.getFriendMedias({ lastScore }))
    for (const { id, permissionType } of next.medias) {
      ids.push(id)
      readers.add(permissionType)
    }
    ;({ lastScore, noMoreData } = next)
  }
  expect(ids.length).toBeGreaterThanOrEqual(23)
  expect(new Set(ids).size).toBe(ids.length)
  // All kinds but the one for the author's eyes only.
  expect(readers).toEqual(new Set([0, 1, 2, 4, 5]))

  const middle = { mediaId: ids[7]!, size: 5 }
  const newer = await read(HttpApi.getLatestFriendMedias(middle))
  const older = await read(HttpApi.getPreviousFriendMedias(middle))
  expect([...newer.medias, ...older.medias].map(({ id }) => id)).toEqual([
    ...ids.slice(2, 7),
    ...ids.slice(8, 13),
  ])
  expect((await read(HttpApi.getLatestFriendMedias({ mediaId: ids[2]!, size: 5 }))).noMoreData).toBe(true)
  const { media } = await read(HttpApi.getMedia({ mediaId: ids[0]! }))
  const ofAuthor = { mediaUserId: media.user.id, mediaId: media.id }
  await read(HttpApi.getUserMedias(ofAuthor))
  await read(HttpApi.getLatestUserMedias(ofAuthor))
  await read(HttpApi.getPreviousUserMedias(ofAuthor))
})

test('a page of the feed follows the last one, whichever friends have come and gone in between', async () => {
  const feed = async (start = {}) => (await read(HttpApi.getFriendMedias({ ...start, size: 1000 }))).medias
  const { medias, lastScore } = await read(HttpApi.getFriendMedias({}))
  const last = medias.at(-1)!
  await read(HttpApi.deleteFriend({ deleteUserID: last.user.id }))
  const stranger = (await read(HttpApi.searchUser({ key: '孙悦' }))).users[0]!
  await read(HttpApi.addFriendRequest({ friendId: stranger.id, description: '你好' }))
  await until(async () => (await feed()).some(({ user }) => user.id === stranger.id))

  const rest = (await feed()).filter(({ createdAt }) => createdAt < last.createdAt)
  expect(await feed({ lastScore })).toEqual(rest)
  // The player starts from what the feed still shows.
  const older = await read(HttpApi.getPreviousFriendMedias({ mediaId: last.id, size: 5 }))
  expect(older.medias).toEqual(rest.slice(0, 5))
})

test('a recording that was removed isn’t published; a post’s voice finds a friend who likes it', async () => {
  const voice = await speakIn(anna, 1, OSSPutType.MediaWithAudio)
  const show = async (audioType: AudioType) => {
    const { requestId } = await upload()
    return (
      await anna.call<{ status: { audio: unknown } }>('/status/set_ai', { requestId, ...voice, audioType })
    ).status.audio
  }
  expect(await show(AudioType.UnKnown)).toBeFalsy()
  expect(await show(AudioType.Raw)).toMatchObject({ duration: 1_000_000 })

  await anna.call('/media/add_ai_media', { requestId: (await upload()).requestId, ...voice })
  await soon(() => expect(kindsOf(anna, anna.id)).toEqual([ChatType.MediaAudioLike]))
})

test('collections of a kind that doesn’t exist are a wrong request', async () => {
  expect((await anna.request('/collection/get_collections_by_type', { collectionType: 99 })).code).toBe(4000)
})

test('a post tells friends of itself, and its author of comments, likes and mentions', async () => {
  const album = { 'album/0': 'one', 'album/1': 'two' }
  const { basePath, requestId } = await upload([OSSPutType.MediaWithAudio, OSSPutType.MediaWithImages], album)
  const voice = await speakIn(anna, 1, OSSPutType.MediaWithAudio)
  const nobody = new Map<string, string>()
  const post = {
    video: {},
    albumPath: `${basePath}/album`,
    albumCount: 2,
    atUsers: nobody,
    requestId,
    ...voice,
  }
  const { media } = await read(HttpApi.addAIMedia(post))
  const mediaId = media.id
  // As after a lost reply.
  expect((await read(HttpApi.addAIMedia(post))).media.id).toBe(mediaId)
  expect(media.albumPaths).toHaveLength(2)
  expect(media.audio?.audioPath).toContain(`/${mediaId}/`)
  await soon(() =>
    expect(ben.pushes.find(({ type }) => type === MQTTMessageType.PushUnreadMediaCount)?.data).toMatchObject({
      unreadFriendMediaCount: 1,
    }),
  )

  ben.takeOver()
  const atUsers = new Map([[anna.id, '安娜']])
  const grant = await upload()
  const { chat } = await read(
    HttpApi.addMediaTextChat({ text: '真好看 @安娜', mediaId, atUsers, requestId: grant.requestId }),
  )
  await read(HttpApi.setMediaLike({ isLike: true, mediaId }))
  await read(HttpApi.addLike({ objectType: ObjectType.MediaAudio, objectId: mediaId }))
  const kinds = [ChatType.MediaText, ChatType.MediaChatAt, ChatType.MediaLike, ChatType.MediaAudioLike]
  await soon(() => {
    const fromBen = chatsOf(anna).filter(({ sender }) => sender?.id === ben.id)
    expect(fromBen.map(({ chatType }) => chatType)).toEqual(kinds)
  })
  expect(chatsOf(anna).at(-1)?.media?.id).toBe(mediaId)
  expect((await read(HttpApi.getSimpleLikes())).likes).toHaveLength(2)
  await read(HttpApi.deleteLike({ objectType: ObjectType.MediaAudio, objectId: mediaId }))
  const likes = { objectType: ObjectType.Media, objectId: mediaId }
  expect((await read(HttpApi.getObjectLikes(likes))).users.map(({ id }) => id)).toEqual([ben.id])

  anna.takeOver()
  const answer = {
    mediaId,
    toUserId: ben.id,
    atUsers: nobody,
    ...(await speakIn(anna, 1, OSSPutType.MediaChatWithAudio)),
  }
  const spoken = (await read(HttpApi.addMediaAIAudioChat(answer))).chat
  // Phones clean it away with the rest of the post, and find it by its id when it is taken back.
  expect(spoken.audio?.audioPath).toBe(`d/${anna.id}/m/${spoken.id}/audio/audio`)
  expect((await read(HttpApi.getMediaChats({ mediaId }))).chats.map(({ chatType }) => chatType)).toEqual([
    ChatType.MediaAudioReply,
    ChatType.MediaText,
  ])
  ben.takeOver()
  await read(HttpApi.withdrawMediaChat({ chatId: chat.id }))

  anna.takeOver()
  await read(HttpApi.getMediaShareUrl({ mediaId }))
  await read(HttpApi.getMediaPermissionUserIds({ mediaId }))
  await read(HttpApi.getMediaPermissionUsers({ mediaId, userIds: [] }))
  await read(
    HttpApi.setMediaReadablePermission({ mediaId, permissionType: MediaPermissionType.SelfReadable }),
  )
  ben.takeOver()
  expect((await HttpApi.getMedia({ mediaId })).code).toBe(6136)
  anna.takeOver()
  await read(
    HttpApi.setMediaReadablePermission({ mediaId, permissionType: MediaPermissionType.FriendsReadable }),
  )
  await read(HttpApi.deleteMedia({ mediaId }))
  expect((await HttpApi.getMedia({ mediaId })).code).toBe(6146)
  await soon(() =>
    expect(ben.pushes.at(-1)).toMatchObject({
      type: MQTTMessageType.PushNeedDeleteFriendMedia,
      data: { mediaIds: [mediaId] },
    }),
  )
})

test('a narrowed post leaves its former readers, and nothing about it reaches them afterwards', async () => {
  const { basePath, requestId } = await upload([OSSPutType.MediaWithImages], { 'album/0': 'picture' })
  const { media } = await read(
    HttpApi.addAIMedia({
      video: {},
      albumPath: `${basePath}/album`,
      albumCount: 1,
      atUsers: new Map(),
      requestId,
    }),
  )
  const mediaId = media.id
  const narrow = (permissionType: number) => HttpApi.setMediaReadablePermission({ mediaId, permissionType })
  await read(narrow(MediaPermissionType.SelfReadable))
  expect((await narrow(9)).code).not.toBe(0)

  const comment = async (toUserId: string) =>
    HttpApi.addMediaTextChat({
      text: '@本',
      mediaId,
      toUserId,
      atUsers: new Map([[ben.id, '本']]),
      requestId: (await upload()).requestId,
    })
  await read(comment(''))
  expect((await comment(ben.id)).code).toBe(6136)
  // Pushes keep their order: whatever was told before this text has arrived with it.
  await anna.call('/chat/add_text_chat', {
    sessionId: ben.id,
    sessionType: SessionType.User,
    text: '在吗？',
    requestId: (await upload()).requestId,
  })
  await soon(() => expect(chatsOf(ben).at(-1)?.content).toBe('在吗？'))
  expect(chatsOf(ben).filter(chat => chat.media?.id === mediaId)).toEqual([])
  const removal = ben.pushes.find(({ type }) => type === MQTTMessageType.PushNeedDeleteFriendMedia)
  expect(removal?.data).toMatchObject({ mediaIds: [mediaId] })
  ben.takeOver()
  expect((await HttpApi.getObjectLikes({ objectType: ObjectType.Media, objectId: mediaId })).code).toBe(6136)
})

test.each([
  ['under its post', HttpApi.withdrawMediaChat],
  ['in the conversation', HttpApi.withdrawChat],
])(
  'a comment is taken back %s from whoever was mentioned, too, and one by a blocked person reaches nobody',
  async (_place, withdraw) => {
    anna.takeOver()
    const { basePath, requestId } = await upload([OSSPutType.MediaWithImages], { 'album/0': 'picture' })
    const album = { albumPath: `${basePath}/album`, albumCount: 1 }
    const { media } = await read(HttpApi.addAIMedia({ ...album, video: {}, atUsers: new Map(), requestId }))
    const comment = async () => {
      ben.takeOver()
      const text = { text: '@安娜 错了', mediaId: media.id, atUsers: new Map([[anna.id, '安娜']]) }
      return read(HttpApi.addMediaTextChat({ ...text, requestId: (await upload()).requestId }))
    }
    const earlier = chatsOf(anna).length
    const { chat } = await comment()
    // Unlike a message, a comment can be taken back at any time.
    const tenDays = { seconds: 10 * 24 * 3600 }
    await fetch(`${sandbox.url}/sandbox/clock`, { method: 'POST', body: JSON.stringify(tenDays) })
    const block = () => anna.call('/blacklist/add_blacklist', { userIds: [ben.id] })
    const unblock = () => anna.call('/blacklist/delete_blacklist', { userId: ben.id })
    await block()
    const session = { sessionId: anna.id, sessionType: SessionType.User }
    await read(withdraw({ ...session, chatId: chat.id }))
    const heard = () => chatsOf(anna).slice(earlier)
    await soon(() => expect(heard()).toHaveLength(4))
    const [written, withdrawn] = [heard().slice(0, 2), heard().slice(2)]
    expect(withdrawn.map(({ content }) => content)).toEqual(written.map(({ id }) => id))

    const unheard = await comment()
    await read(withdraw({ ...session, chatId: unheard.chat.id }))
    await unblock()
    await ben.write(anna.id, '在吗？')
    await soon(() => expect(heard().at(-1)?.content).toBe('在吗？'))
    expect(heard()).toHaveLength(5)
  },
)

test('of a closed account the friends keep a name and a picture, and none of its posts', async () => {
  ben.takeOver()
  const { basePath, requestId } = await upload([OSSPutType.MediaWithImages], { 'album/0': 'picture' })
  const album = { albumPath: `${basePath}/album`, albumCount: 1 }
  const { media } = await read(HttpApi.addAIMedia({ ...album, video: {}, atUsers: new Map(), requestId }))
  await read(HttpApi.updateUserDescription({ description: '你好' }))
  await ben.call('/user/logout_email_user_account', { verifyCode: '123456' })

  anna.takeOver()
  const { user } = await read(HttpApi.getUserProfile({ friendId: ben.id }))
  expect([user.description, user.uid, user.avatarMedium]).toEqual(['', '', ben.user.avatarMedium])
  expect((await read(HttpApi.getUserMedias({ mediaUserId: ben.id }))).medias).toEqual([])
  expect((await HttpApi.getMedia({ mediaId: media.id })).code).toBe(6298)
  await soon(() =>
    expect(anna.pushes.at(-1)).toMatchObject({
      type: MQTTMessageType.PushNeedDeleteFriendMedia,
      data: { mediaIds: expect.arrayContaining([media.id]) },
    }),
  )
})

test('what was collected stays, and each filter finds its own', async () => {
  // What a new account finds there.
  for (const { objectType, objectId } of (await read(HttpApi.getSimpleCollections())).collections)
    await read(HttpApi.deleteCollection({ objectType, objectId }))
  const { medias } = await read(HttpApi.getFriendMedias())
  const withPicture = medias.find(({ albumPaths }) => albumPaths.length)!
  const withVoice = medias.find(({ audio }) => audio)!
  const objects = [
    { objectType: ObjectType.Media, objectId: withPicture.id },
    { objectType: ObjectType.MediaAlbum, objectId: `${withPicture.id}#0` },
    { objectType: ObjectType.MediaAudio, objectId: withVoice.id },
    { objectType: ObjectType.User, objectId: ben.id },
  ]
  await ben.write(anna.id, '收藏我吧')
  const message = await soon(() => {
    const found = chatsOf(anna).find(({ content }) => content === '收藏我吧')
    expect(found).toBeDefined()
    return { objectType: ObjectType.Chat, objectId: found!.id }
  })
  ;(await new TestUser(sandbox.url).signIn('carl@example.com')).takeOver()
  expect((await HttpApi.addCollection(message)).code).toBe(6050)
  anna.takeOver()
  await read(HttpApi.addCollection(message))
  for (const object of objects) await read(HttpApi.addCollection(object))
  expect((await read(HttpApi.getSimpleCollections())).collections).toHaveLength(5)
  const found = async (collectionType: CollectionType) =>
    (await read(HttpApi.getCollectionsByType({ collectionType }))).collections.map(({ object }) =>
      Object.keys(object),
    )
  expect(await found(CollectionType.Media)).toEqual([['mediaId', 'cover', 'content']])
  expect(await found(CollectionType.Chat)).toEqual([['content']])
  expect(await found(CollectionType.Image)).toEqual([['image']])
  expect(await found(CollectionType.Audio)).toEqual([['audio']])
  expect(await found(CollectionType.User)).toEqual([['user']])
  await read(HttpApi.deleteCollection(objects[3]!))
  expect(await found(CollectionType.User)).toEqual([])
})

test('settings of conversations are kept', async () => {
  const sessionId = ben.id
  await read(HttpApi.setChatSessionTop({ sessionId, top: true }))
  await read(HttpApi.setChatSessionDoNotDisturb({ sessionId, doNotDisturb: true }))
  await read(HttpApi.hideChatSessionNickname({ sessionId, hide: true }))
  const lists = [
    HttpApi.getChatSessionTop,
    HttpApi.getChatSessionDoNotDisturb,
    HttpApi.getHideNicknameChatSession,
  ]
  for (const list of lists) expect((await read(list())).sessionIds).toContain(sessionId)
  await read(HttpApi.setChatSessionTop({ sessionId, top: false }))
  expect((await read(HttpApi.getChatSessionTop())).sessionIds).toEqual([])
})

test('nothing was left out', () => {
  const families = ['chat', 'chat_setting', 'chat_group', 'topic', 'media', 'like', 'collection']
  expect(unasked.in(...families)).toEqual([])
})
