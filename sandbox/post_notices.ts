import type { Chat } from '../src/model/chat'
import { ChatType } from '../src/model/enum/chat_type'
import { ObjectType, SessionType } from '../src/model/enum/enums'
import { readMentions } from '../src/model/mentions'
import { FailureCode } from '../src/net/response/failure_code'
import { Refusal, type Call, type Tools } from './api'
import { toText } from './envelope'
import { likersOf, setLike } from './likes'
import { chatOf, messages, recall, say, type Draft, type Message } from './messages'
import { areFriends, people } from './people'
import { canSee, commentsOf, mediaOf, postFor, posts, type Post } from './posts'
import { postSettingsOf } from './routes/settings'
import type { World } from './world'

// What happens around a post reaches the people concerned as messages from the one who did it.

/** Kinds that also stand in the conversation of the one who caused them. */
const ownKinds = [ChatType.MediaLike, ChatType.MediaAt, ChatType.MediaChatAt]

/** Tells people about a post, each in the conversation with `senderId`. */
export function tellAbout(
  tools: Tools,
  post: Post,
  senderId: string,
  to: Iterable<string>,
  chatType: ChatType,
  content = '',
) {
  const media = mediaOf(tools.world, post)
  for (const sessionId of new Set(to)) {
    const person = people(tools.world).get(sessionId)
    if (!person || sessionId === senderId || person.blacklist.includes(senderId)) continue
    // The message carries the post.
    if (!canSee(tools.world, sessionId, post)) continue
    const readers = ownKinds.includes(chatType) ? [senderId, sessionId] : [sessionId]
    say(tools, { senderId, sessionId, sessionType: SessionType.User, chatType, content }, readers, media)
  }
}

/** Those who took part earlier and know the one who does now. */
const bystanders = ({ world }: Tools, post: Post, newcomerId: string, earlier: string[]) =>
  earlier.filter(id => id !== post.userId && areFriends(world, id, newcomerId) && canSee(world, id, post))

type Permission = 'allowNotFriendComment' | 'allowNotFriendLike' | 'allowNotFriendLikeComment'

/** Authors may keep strangers from taking part. */
function checkAllowed({ world, user }: Call, { userId }: Post, permission: Permission) {
  if (userId === user.id || areFriends(world, userId, user.id)) return
  if (!postSettingsOf(world, userId)[permission]) throw new Refusal(6138, '作者仅允许好友互动')
}

/** Writes a comment under the post that the request names, or an answer to a comment of `toUserId`. */
export function commentOn(call: Call, parts: Partial<Draft>): Chat {
  const { user, body, world } = call
  const post = postFor(call)
  checkAllowed(call, post, 'allowNotFriendComment')
  const toUserId = body.text('toUserId')
  if (toUserId && !people(world).has(toUserId)) throw new Refusal(6001, '用户不存在')
  if (toUserId && !canSee(world, toUserId, post))
    throw new Refusal(FailureCode.MediaForbidden, '对方无法查看该动态')
  const earlier = commentsOf(world, post.id).map(({ senderId }) => senderId)
  const [textKind, audioKind] = toUserId
    ? [ChatType.MediaTextReply, ChatType.MediaAudioReply]
    : [ChatType.MediaText, ChatType.MediaAudio]
  const sessionId = toUserId || post.userId
  const comment = {
    ...parts,
    senderId: user.id,
    sessionId,
    isUnheard: people(world).get(sessionId)?.blacklist.includes(user.id),
    sessionType: SessionType.User,
    chatType: parts.audio ? audioKind : textKind,
    mediaId: post.id,
  }
  const chat = say(call, comment, readersOf(comment), mediaOf(world, post))

  const mentioned = [...readMentions(chat.atUsers).keys()]
  tellAbout(call, post, user.id, mentioned, ChatType.MediaChatAt, toText(chat))
  const told = [comment.sessionId, ...mentioned]
  const untold = [post.userId, ...bystanders(call, post, user.id, earlier)].filter(id => !told.includes(id))
  const notice = parts.audio ? ChatType.MediaAudioChatNotify : ChatType.MediaTextChatNotify
  tellAbout(call, post, user.id, untold, notice)
  return chat
}

/** Nobody gets a message for writing under a post of their own, nor from somebody whom he has blocked. */
function readersOf({
  senderId,
  sessionId,
  isUnheard,
}: Pick<Message, 'senderId' | 'sessionId' | 'isUnheard'>) {
  if (senderId === sessionId) return []
  return isUnheard ? [senderId] : [senderId, sessionId]
}

/** Whoever was mentioned has got the comment in a message of its own, which goes with it. */
export function recallComment(call: Call) {
  const { world, user } = call
  const id = call.body.text('chatId')
  const comment = messages(world).get(id)
  recall(call, user.id, id, comment && readersOf(comment))
  const mentions = [...messages(world).values()].filter(
    ({ senderId, chatType, content }) =>
      senderId === user.id && chatType === ChatType.MediaChatAt && content.includes(`"${id}"`),
  )
  for (const { id: mentionId, sessionId } of mentions) recall(call, user.id, mentionId, [user.id, sessionId])
}

/** The post that something likeable is, or is a part of, and the comment if it is one. */
export function placeOf(world: World, objectType: ObjectType, objectId: string) {
  const comment = objectType === ObjectType.MediaChat ? messages(world).get(objectId) : undefined
  // One picture of a post is named by the post's id, "#" and its place.
  return { comment, post: posts(world).get(comment?.mediaId ?? objectId.split('#')[0]!) }
}

/** Likes or unlikes anything; who made it hears of a like. */
export function like(call: Call, objectType: ObjectType, objectId: string, isLike: boolean) {
  const { user, world } = call
  const { post, comment } = placeOf(world, objectType, objectId)
  if (post && isLike && !canSee(world, user.id, post))
    throw new Refusal(FailureCode.MediaForbidden, '没有权限查看该动态')
  if (post && isLike) checkAllowed(call, post, comment ? 'allowNotFriendLikeComment' : 'allowNotFriendLike')
  const earlier = likersOf(world, objectType, objectId)
  if (!setLike(call, user.id, objectType, objectId, isLike) || !isLike || !post) return

  const tell = (to: string[], chatType: ChatType, content?: string) =>
    tellAbout(call, post, user.id, to, chatType, content)
  switch (objectType) {
    case ObjectType.Media:
      tell([post.userId], ChatType.MediaLike)
      return tell(bystanders(call, post, user.id, earlier), ChatType.MediaLikeNotify)
    case ObjectType.MediaAudio:
      return tell([post.userId], ChatType.MediaAudioLike)
    case ObjectType.MediaContent:
      return tell([post.userId], ChatType.MediaContentLike)
    case ObjectType.MediaChat:
      return comment && tell([comment.senderId], ChatType.MediaChatLike, toText(chatOf(world, comment)))
  }
}

/** The post that a like request names must be there to be liked. */
export const likePost = (call: Call) =>
  like(call, ObjectType.Media, postFor(call).id, call.body.flag('isLike'))
