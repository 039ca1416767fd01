import { beforeEach, expect, test } from 'vitest'
import { Audio } from '../model/audio'
import { Chat } from '../model/chat'
import { NotificationType, ObjectType, SessionType } from '../model/enum/enums'
import { Group } from '../model/group'
import { Media } from '../model/chat'
import { Notification } from '../model/notification'
import { Status } from '../model/status'
import { Topic } from '../model/topic'
import { SimpleUser } from '../model/user'
import { CollectionCache } from './posts/collection_cache'
import { GroupCache } from './people/group_cache'
import { LikeCache } from './posts/like_cache'
import { MediaCache } from './posts/media_cache'
import { NotificationCache } from './conversations/notification_cache'
import { getDb } from './database/open_database'
import { SessionTopicCache } from './conversations/session_topic_cache'
import { StatusCache } from './people/status_cache'
import { answerRequests, newPhone, signIn } from '../testing/account'

beforeEach(async () => {
  await newPhone()
  await signIn('me')
})

const ids = (records: { id: string }[]) => records.map(({ id }) => id)

test('a person has one status, the last one stored', async () => {
  const audio = Audio.of({ id: 'voice', audioPath: 'd/voice' })
  const first = Status.of({ id: 's1', userId: 'li', condition: `[it's "fine"]`, audio, createdAt: 5 })
  const second = Status.of({ id: 's2', userId: 'li', expiration: 60 })
  const taken = Status.of({ id: 's2', userId: 'wang' })
  await StatusCache.insertOrUpdateStatus([first])
  expect(await StatusCache.queryStatusByUserId('li')).toEqual(first)
  await StatusCache.insertOrUpdateStatus([second])
  expect(await StatusCache.queryStatusByUserId('li')).toEqual(second)
  await StatusCache.insertOrUpdateStatus([taken])
  expect(await StatusCache.queryStatusByUserId('li')).toBeUndefined()
})

test('a topic is the same from either side of a conversation, and is over when its row says so', async () => {
  const isRunning = (a: string, b: string, type = SessionType.User) =>
    SessionTopicCache.isSessionTopicMode(a, b, type)
  const topic = { sessionId: 'li', targetUserId: 'me', sessionType: SessionType.User }
  expect(await isRunning('li', 'me')).toBe(false)
  await SessionTopicCache.insertSessionTopic(Topic.of(topic))
  expect([await isRunning('li', 'me'), await isRunning('me', 'li')]).toEqual([true, true])
  expect(await isRunning('li', 'me', SessionType.Group)).toBe(false)
  await SessionTopicCache.insertSessionTopic(
    Topic.of({ ...topic, sessionId: 'me', targetUserId: 'li', isOver: 1 }),
  )
  expect([await isRunning('li', 'me'), await isRunning('me', 'li')]).toEqual([false, false])
  expect(await getDb().query('session_topic')).toHaveLength(1)
})

test('notifications are told apart by type, and one that is pushed again takes its old place', async () => {
  const notifications = Array.from({ length: 21 }, (_, index) =>
    Notification.of({
      id: `n${index}`,
      notificationType: NotificationType.FriendRequest,
      content: '{"description":"你好"}',
      createdAt: index,
    }),
  )
  const groupRequest = Notification.of({ id: 'g', notificationType: 2, createdAt: 99 })
  const { friendRequestTypes, chaGroupRequestTypes } = NotificationCache
  const unread = () =>
    Promise.all(
      [[], friendRequestTypes, chaGroupRequestTypes].map(types =>
        NotificationCache.getUnreadNotificationCountByTypes(types),
      ),
    )
  await NotificationCache.insertOrUpdateNotifications([...notifications, groupRequest])
  await NotificationCache.insertOrUpdateNotifications([notifications[3]!])
  expect(await unread()).toEqual([22, 21, 1])
  const page = (number: number) => NotificationCache.queryNotificationByTypes(friendRequestTypes, 20, number)
  expect(ids(await page(1)).slice(0, 2)).toEqual(['n20', 'n19'])
  expect(ids(await page(2))).toEqual(['n0'])
  expect((await NotificationCache.queryLatestNotificationByTypes([]))?.id).toBe('g')

  await NotificationCache.readNotificationByTypes(friendRequestTypes)
  await NotificationCache.setUnreadNotification('n1')
  expect(await unread()).toEqual([2, 1, 1])
  await NotificationCache.openNotificationByIds(['n20', `x') OR ('1`])
  await NotificationCache.setAcceptedNotification('n20')
  await NotificationCache.insertOrUpdateNotifications([notifications[20]!])
  const [latest, next] = await page(1)
  expect(latest).toMatchObject({ isRead: true, isOpen: true })
  expect(JSON.parse(latest!.content)).toEqual({ description: '你好', isAccept: true })
  expect(next).toMatchObject({ isOpen: false, content: notifications[0]!.content })
  await NotificationCache.dropTableIfExists()
  await NotificationCache.insertOrUpdateNotifications([notifications[20]!])
  expect(await unread()).toEqual([0, 0, 0])
})

test('the feed keeps its last page, without the posts in which former friends had a part', async () => {
  const [me, li, wang] = ['me', 'li', 'wang'].map(id => SimpleUser.of({ id, name: id }))
  const comment = Chat.of({ id: 'c', sender: li })
  const medias = [
    Media.of({ id: 'mine', user: me, chats: [comment] }),
    Media.of({ id: 'of li', user: li, audio: Audio.of({ audioPath: 'd/voice' }) }),
    Media.of({ id: 'with li', user: wang, chats: [comment] }),
    Media.of({ id: 'of wang', user: wang, atUsers: '{"li":"李"}', likeUsers: [li!] }),
  ]
  await MediaCache.insertMedias([Media.of({ id: 'old', user: me })])
  await MediaCache.insertMedias(medias)
  expect(await MediaCache.getMedias()).toEqual(medias)
  await MediaCache.deleteMediaInMediaUserIds(['nobody'])
  expect(await MediaCache.getMedias()).toHaveLength(4)
  await MediaCache.deleteMediaInMediaUserIds(['li'])
  expect(ids(await MediaCache.getMedias())).toEqual(['mine', 'of wang'])
  await MediaCache.deleteMedia('mine')
  expect(ids(await MediaCache.getMedias())).toEqual(['of wang'])
})

test('what is marked twice is marked once, and is known again after a restart', async () => {
  const { Media: Post, MediaContent } = ObjectType
  const { isCollection, addCollection, removeCollection } = CollectionCache
  await Promise.all([addCollection('m', MediaContent), addCollection('m', MediaContent)])
  expect([isCollection('m', MediaContent), isCollection('m', Post)]).toEqual([true, false])
  await removeCollection('m', MediaContent)
  expect(isCollection('m', MediaContent)).toBe(false)

  await LikeCache.addLike('old', Post)
  answerRequests({ '/like/get_simple_likes': { likes: [{ objectId: 'm', objectType: MediaContent }] } })
  await LikeCache.syncLikes()
  expect([LikeCache.isLike('m', MediaContent), LikeCache.isLike('old', Post)]).toEqual([true, false])
  LikeCache.clean()
  expect(LikeCache.isLike('m', MediaContent)).toBe(false)
  await LikeCache.syncLikes()
  expect(LikeCache.isLike('m', MediaContent)).toBe(true)
})

test('friend groups are changed one by one, and replaced by a synchronisation', async () => {
  const [family, work] = ['家人', '同事'].map(name => Group.of({ id: name, name, memberIds: ['li'] }))
  await GroupCache.addGroup(family!)
  await GroupCache.addGroup(work!)
  await GroupCache.updateGroup(Group.of({ id: '家人', name: '家人', memberIds: ['li', 'wang'] }))
  expect(await GroupCache.queryGroupByIds(['同事', '家人', 'none'])).toMatchObject([
    { id: '家人', memberIds: ['li', 'wang'] },
    { id: '同事' },
  ])
  await GroupCache.removeGroup(family!)
  expect(await GroupCache.getGroups()).toEqual([work])
  const asked = answerRequests({ '/group/get_groups_with_members': { groups: [family!.toJson()] } })
  await GroupCache.syncGroups()
  await GroupCache.syncGroups()
  expect(await GroupCache.getGroups()).toEqual([family])
  expect(asked).toHaveLength(1)
})
