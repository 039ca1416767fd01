import { Audio } from '../src/model/audio'
import { Media, type AlbumPath } from '../src/model/chat'
import { MediaPermissionType, ObjectType } from '../src/model/enum/enums'
import { Video } from '../src/model/video'
import { FailureCode } from '../src/net/response/failure_code'
import { Body, page, Refusal, type Call } from './api'
import type { Plain } from './attachments'
import { likersOf } from './likes'
import { chatOf, messages } from './messages'
import { areFriends, closedState, people, userOf } from './people'
import { table, type World } from './world'

export interface Post {
  id: string
  userId: string
  content: string
  /** Mentioned user id to the name after "@", as JSON text. */
  atUsers: string
  video?: Plain<Video>
  audio?: Plain<Audio>
  albumPaths: AlbumPath[]
  permissionType: MediaPermissionType
  /** Whom the two kinds for some friends name. */
  permissionUserIds: string[]
  createdAt: number
  isDeleted: boolean
  /** Its audience was changed: friends find it on its author's profile alone, and no longer in their feeds. */
  hasLeftFeeds?: boolean
}

export const posts = table<Post>('posts')

const firstComments = 10
const firstLikers = 20

export function canSee(world: World, viewerId: string, post: Post): boolean {
  if (post.isDeleted || people(world).get(post.userId)?.profile.state === closedState) return false
  if (post.userId === viewerId) return true
  const isFriend = areFriends(world, post.userId, viewerId)
  const isNamed = post.permissionUserIds.includes(viewerId)
  switch (post.permissionType) {
    case MediaPermissionType.FriendsReadable:
      return isFriend
    case MediaPermissionType.SelfReadable:
      return false
    case MediaPermissionType.SomeFriendsReadable:
      return isFriend && isNamed
    case MediaPermissionType.SomeFriendsUnReadable:
      return isFriend && !isNamed
    default:
      return true
  }
}

/** The post that a request names, if its sender may see it. */
export function postFor({ world, user, body }: Call): Post {
  const post = posts(world).get(body.text('mediaId'))
  if (!post || post.isDeleted) throw new Refusal(FailureCode.MediaDeleted, '动态已删除')
  if (people(world).get(post.userId)?.profile.state === closedState)
    throw new Refusal(FailureCode.AuthorClosed, '用户账号已注销')
  if (!canSee(world, user.id, post)) throw new Refusal(FailureCode.MediaForbidden, '没有权限查看该动态')
  return post
}

export function ownPost(call: Call): Post {
  const post = postFor(call)
  if (post.userId !== call.user.id) throw new Refusal(FailureCode.MediaForbidden, '没有权限修改该动态')
  return post
}

const byTime = (one: { createdAt: number }, other: { createdAt: number }) => other.createdAt - one.createdAt

/**
 * What `viewerId` finds of the posts of these authors, newest first; and the post `besideId`, whose neighbours somebody
 * wants to see, also when it has left the list.
 */
export function postsOf(
  world: World,
  viewerId: string,
  authorIds: Iterable<string>,
  besideId?: string,
): Post[] {
  const authors = new Set(authorIds)
  const isListed = ({ userId, hasLeftFeeds }: Post) =>
    authors.has(userId) && (authors.size === 1 || userId === viewerId || !hasLeftFeeds)
  // Reversed first, so that of the same second the later one leads.
  return [...posts(world).values()]
    .reverse()
    .filter(post => post.id === besideId || (isListed(post) && canSee(world, viewerId, post)))
    .sort(byTime)
}

/** Newest first. */
export const commentsOf = (world: World, postId: string) =>
  [...messages(world).values()]
    .filter(({ mediaId }) => mediaId === postId)
    .reverse()
    .sort(byTime)

/** What a message about a post carries of it. */
export function mediaOf(world: World, post: Post): Media {
  const { audio, video, createdAt, isDeleted } = post
  const liked = (type: ObjectType) => likersOf(world, type, post.id).length
  return Media.of({
    id: post.id,
    user: userOf(world, post.userId),
    content: post.content,
    atUsers: post.atUsers,
    video: video && Video.of(video),
    audio: audio && Audio.of(audio),
    albumPaths: post.albumPaths,
    permissionType: post.permissionType,
    totalChatCount: commentsOf(world, post.id).length,
    totalLikeCount: liked(ObjectType.Media),
    audioLikeCount: liked(ObjectType.MediaAudio),
    contentLikeCount: liked(ObjectType.MediaContent),
    createdAt,
    updatedAt: createdAt,
    deletedAt: isDeleted ? createdAt : 0,
  })
}

/** The post with its first comments and likers. */
export function mediaDetailOf(world: World, post: Post): Media {
  const comments = page(new Body({ size: firstComments }), commentsOf(world, post.id), 'chats')
  const likers = page(new Body({ size: firstLikers }), likersOf(world, ObjectType.Media, post.id), 'ids')
  return Object.assign(mediaOf(world, post), {
    chats: comments.chats.map(comment => chatOf(world, comment)),
    lastChatScore: comments.lastScore,
    likeUsers: likers.ids.map(id => userOf(world, id)),
    lastLikeScore: likers.lastScore,
  })
}

/** Those among somebody's friends who can see a post. */
export const friendsWhoSee = (world: World, post: Post) =>
  (people(world).get(post.userId)?.friendIds ?? []).filter(id => canSee(world, id, post))
