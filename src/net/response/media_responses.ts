import { Chat, Media } from '../../model/chat'
import { Collection, SimpleCollection } from '../../model/collection'
import { integer, required } from '../../model/json'
import { SimpleLike } from '../../model/marked_object'
import { Status } from '../../model/status'
import { SimpleUser } from '../../model/user'
import { paging } from './paging'
import { many, one, view } from './view'

export class MediaResponse extends view({ media: one(Media) }) {}
export class MediasResponse extends view({ medias: many(Media), ...paging }) {}
export class MediaChatsResponse extends view({ chats: many(Chat), ...paging }) {}
export class MediaLikesResponse extends view({ users: many(SimpleUser), ...paging }) {}

export class SimpleLikesResponse extends view({ likes: many(SimpleLike) }) {}
export class CollectionsResponse extends view({ collections: many(Collection), ...paging }) {}
export class SimpleCollectionsResponse extends view({ collections: many(SimpleCollection) }) {}

export class StatusResponse extends view({ status: one(Status) }) {}

/** The `allow…` are 1 for yes. */
export class GetMediaSettingResponse extends view({
  allowNotFriendComment: integer(),
  allowNotFriendLike: integer(),
  allowNotFriendLikeComment: integer(),
  maxMediaComment: required(integer()),
  maxMediaLike: required(integer()),
  maxMediaCommentLike: required(integer()),
}) {}

/** 1 for yes. */
export class GetMessageSettingResponse extends view({
  showInAppNotification: integer(),
  showNotificationDetail: integer(),
}) {}
