import { expect, test } from 'vitest'
import { LikeCache } from '../cache/like_cache'
import { ObjectType } from '../model/enum/enums'
import { HttpErrorResponse } from '../net/network'
import { answerRequests, newPhone, signIn } from '../testing/account'
import { hearMessages } from '../testing/messages'
import { setLike } from './object_marks'

test('a like that got there without a reply is shown when its end never left the phone', async () => {
  await newPhone()
  await signIn('me')
  const said = hearMessages()
  const comment = { objectId: 'comment', objectType: ObjectType.MediaChat }
  answerRequests({
    '/like/add_like': HttpErrorResponse.unexpected,
    '/like/delete_like': HttpErrorResponse.network,
    '/like/get_simple_likes': { likes: [comment] },
  })
  const like = (isLike: boolean) => setLike(comment.objectId, comment.objectType, isLike)
  await Promise.all([like(true), like(false)])
  expect([LikeCache.isLike(comment.objectId, comment.objectType), said]).toEqual([true, ['似乎与网络断开了']])
})
