import { expect, onTestFinished, test } from 'vitest'
import { LikeCache } from '../../cache/posts/like_cache'
import { eventBus } from '../../eventbus/event_bus'
import { ObjectLikeEvent } from '../../eventbus/events'
import { ObjectType } from '../../model/enum/enums'
import { HttpErrorResponse } from '../../net/network'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { delivered } from '../../testing/delivery'
import { hearMessages } from '../../testing/messages'
import { until } from '../../testing/waiting'
import { setLike } from './object_marks'

const comment = { objectId: 'comment', objectType: ObjectType.MediaChat }
const like = (isLike: boolean) => setLike(comment.objectId, comment.objectType, isLike)

test('a like that got there without a reply is shown when its end never left the phone', async () => {
  await newPhone()
  await signIn('me')
  const said = hearMessages()
  answerRequests({
    '/like/add_like': HttpErrorResponse.unexpected,
    '/like/delete_like': HttpErrorResponse.network,
    '/like/get_simple_likes': { likes: [comment] },
  })
  await Promise.all([like(true), like(false)])
  expect([LikeCache.isLike(comment.objectId, comment.objectType), said]).toEqual([true, ['似乎与网络断开了']])
})

test('a like that is given again while the server is asked about the first counts once', async () => {
  await newPhone()
  await signIn('me')
  let count = 0
  onTestFinished(eventBus.on(ObjectLikeEvent, ({ isLike }) => void (count += isLike ? 1 : -1)))
  const replies = [HttpErrorResponse.unexpected, HttpErrorResponse.unexpected]
  let again: Promise<void> | undefined
  answerRequests({
    '/like/add_like': () => replies.shift() ?? {},
    '/like/get_simple_likes': async () => {
      await (again ??= like(true))
      return { likes: [comment] }
    },
  })
  await like(true)
  await delivered()
  expect([LikeCache.isLike(comment.objectId, comment.objectType), count]).toEqual([true, 1])
})

test('a like that is given again and taken back while the server is asked about the first leaves no heart', async () => {
  await newPhone()
  await signIn('me')
  const replies = [HttpErrorResponse.unexpected, HttpErrorResponse.unexpected]
  let takenBack: Promise<void> | undefined
  const lists = [
    () => like(true),
    () => void (takenBack = like(false)),
    // This list was read a moment before the server took the like back.
    () => takenBack,
  ]
  answerRequests({
    '/like/add_like': () => replies.shift() ?? {},
    '/like/delete_like': () => until(() => !lists.length).then(() => ({})),
    '/like/get_simple_likes': async () => {
      const isOld = lists.length > 0
      await lists.shift()?.()
      return { likes: isOld ? [comment] : [] }
    },
  })
  await like(true)
  expect(LikeCache.isLike(comment.objectId, comment.objectType)).toBe(false)
})
