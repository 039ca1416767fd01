import { ChatType } from '../../src/model/enum/chat_type'
import { MediaPermissionType, ObjectType } from '../../src/model/enum/enums'
import { readMentions } from '../../src/model/mentions'
import { MQTTMessageType } from '../../src/model/push_message'
import { FailureCode } from '../../src/net/response/failure_code'
import { page, Refusal, route, type Call } from '../api'
import { picturePaths, uploaded, videoOf, voiceOf } from '../attachments'
import { codeUrl, scannable } from '../codes'
import { admireVoice } from '../demo_people'
import { grants, takeGrant } from '../grants'
import { likersOf } from '../likes'
import { chatOf } from '../messages'
import { userOf } from '../people'
import { placeOf, tellAbout } from '../post_notices'
import {
  canSee,
  commentsOf,
  friendsWhoSee,
  mediaDetailOf,
  ownPost,
  postFor,
  posts,
  postsOf,
  type Post,
} from '../posts'
import { mentionsOf } from './chat'

/** Where a page of posts begins: the last one of the page before, or the one that a player shows. None at the top. */
const startOf = ({ body }: Call) => body.text('mediaId') || body.text('lastScore')

/** The friends' posts and one's own. */
const feed = (call: Call) =>
  postsOf(call.world, call.user.id, [call.user.id, ...call.user.friendIds], startOf(call))
const ofOneUser = (call: Call) =>
  postsOf(call.world, call.user.id, [call.body.text('mediaUserId')], startOf(call))

/** A post of any other kind would be seen by everybody. */
function knownKind(kind: MediaPermissionType) {
  if (!kind || !(kind in MediaPermissionType)) throw new Refusal(6139, '发布范围无效')
  return kind
}

/** A page of the posts that are older than its start, or newer. */
const paged =
  (list: (call: Call) => Post[], isNewer = false) =>
  (call: Call) => {
    const start = startOf(call)
    const all = list(call)
    const place = all.findIndex(({ id }) => id === start)
    const found = isNewer ? all.slice(0, Math.max(0, place)).reverse() : all.slice(place + 1)
    const shown = found.slice(0, call.body.integer('size') || 20)
    return {
      medias: (isNewer ? shown.toReversed() : shown).map(post => mediaDetailOf(call.world, post)),
      lastScore: shown.at(-1)?.id ?? start,
      noMoreData: shown.length === found.length,
    }
  }

route('/media/get_friend_medias', paged(feed))
route('/media/get_user_medias', paged(ofOneUser))
route('/media/get_latest_friend_medias', paged(feed, true))
route('/media/get_previous_friend_medias', paged(feed))
route('/media/get_latest_user_medias', paged(ofOneUser, true))
route('/media/get_previous_user_medias', paged(ofOneUser))

route('/media/get_media', call => ({ media: mediaDetailOf(call.world, postFor(call)) }))

route('/media/add_ai_media', async call => {
  const { body, user, world, now } = call
  const requestId = body.text('requestId')
  // Whoever has lost the reply asks once more.
  const made = posts(world).get(grants(world).get(requestId)?.objectId ?? '')
  if (made?.userId === user.id && !made.isDeleted) return { media: mediaDetailOf(world, made) }
  const grant = takeGrant(call, requestId)
  const { objectId: id } = grant
  const video = body.object('video')
  const albumPath = body.text('albumPath')
  const post: Post = {
    id,
    userId: user.id,
    content: body.text('content'),
    atUsers: mentionsOf(call),
    video: video.videoPath ? videoOf(call, grant, video) : undefined,
    audio: await voiceOf(call, id),
    albumPaths: Array.from({ length: body.integer('albumCount') }, (_, index) =>
      picturePaths(uploaded(call, grant, `${albumPath}/${index}`)),
    ),
    permissionType: knownKind(body.integer('permissionType') || MediaPermissionType.PublicReadable),
    permissionUserIds: body.texts('permissionUserIds'),
    createdAt: now,
    isDeleted: false,
  }
  if (!post.video && !post.audio && !post.albumPaths.length) throw new Refusal(6137, '请添加语音、视频或图片')
  posts(world).set(id, post)
  call.push(friendsWhoSee(world, post), MQTTMessageType.PushUnreadMediaCount, { unreadFriendMediaCount: 1 })
  tellAbout(call, post, user.id, readMentions(post.atUsers).keys(), ChatType.MediaAt)
  admireVoice(call, post)
  return { media: mediaDetailOf(world, post) }
})

route('/media/delete_media', call => {
  const post = ownPost(call)
  const readers = friendsWhoSee(call.world, post)
  post.isDeleted = true
  call.push(readers, MQTTMessageType.PushNeedDeleteFriendMedia, { mediaIds: [post.id] })
})

route('/media/get_media_chats', call => {
  const { chats, ...cursor } = page(call.body, commentsOf(call.world, postFor(call).id), 'chats')
  return { chats: chats.map(comment => chatOf(call.world, comment)), ...cursor }
})

route('/media/get_object_likes', ({ body, world, user }) => {
  const [objectType, objectId] = [body.integer('objectType'), body.text('objectId')]
  const { post } = placeOf(world, objectType, objectId)
  if (post && !canSee(world, user.id, post))
    throw new Refusal(FailureCode.MediaForbidden, '没有权限查看该动态')
  const { users, ...cursor } = page(body, likersOf(world, objectType, objectId), 'users')
  return { users: users.map(id => userOf(world, id)), ...cursor }
})

route('/media/set_media_readable_permission', call => {
  const post = ownPost(call)
  const readers = friendsWhoSee(call.world, post)
  const kind = knownKind(call.body.integer('permissionType'))
  if (kind !== post.permissionType) post.hasLeftFeeds = true
  post.permissionType = kind
  const shutOut = readers.filter(id => !canSee(call.world, id, post))
  call.push(shutOut, MQTTMessageType.PushNeedDeleteFriendMedia, { mediaIds: [post.id] })
})
route('/media/get_media_permission_user_ids', call => ({ userIds: ownPost(call).permissionUserIds }))
route('/media/get_media_permission_users', call => {
  const named = ownPost(call).permissionUserIds
  const ids = call.body.texts('userIds').filter(id => named.includes(id))
  return { users: ids.map(id => userOf(call.world, id)) }
})

route('/media/media_share_url', call => codeUrl(call, ObjectType.Media, postFor(call).id))
scannable(ObjectType.Media, (_call, { objectId }) => objectId)
