import { FailureCode } from '../response/failure_code'
import { MediaPermissionType, ObjectType } from '../../model/enum/enums'
import { indexOf, integer, listOf, map, text } from '../../model/json'
import {
  GetMediaSettingResponse,
  MediaChatsResponse,
  MediaLikesResponse,
  MediaResponse,
  MediasResponse,
} from '../response/media_responses'
import { UrlResponse } from '../response/shared_responses'
import { SimpleUsersResponse, UserIdsResponse } from '../response/user_responses'
import { atUsers, id, oneOrZero, voice } from './body_fields'
import { ask, change, make, removal } from './endpoint'

const mediaId = id()
const mediaUserId = text()

export const getFriendMedias = ask('/media/get_friend_medias', { lastScore: '', size: 10 }, MediasResponse)
export const getUserMedias = ask(
  '/media/get_user_medias',
  { mediaUserId, lastScore: '', size: 10 },
  MediasResponse,
)

// The neighbours of a post, for the players: previous ones are older, latest ones newer, all newest first.
export const getPreviousFriendMedias = ask(
  '/media/get_previous_friend_medias',
  { mediaId, size: 10 },
  MediasResponse,
)
export const getLatestFriendMedias = ask(
  '/media/get_latest_friend_medias',
  { mediaId, size: 10 },
  MediasResponse,
)
export const getPreviousUserMedias = ask(
  '/media/get_previous_user_medias',
  { mediaUserId, mediaId, size: 10 },
  MediasResponse,
)
export const getLatestUserMedias = ask(
  '/media/get_latest_user_medias',
  { mediaUserId, mediaId, size: 10 },
  MediasResponse,
)

export const getMedia = ask('/media/get_media', { mediaId }, MediaResponse)
/** Publishes a post; `video` is `{}` for one without. */
export const addAIMedia = make(
  '/media/add_ai_media',
  {
    video: map(),
    ...voice,
    /** The folder of the uploaded pictures. */
    albumPath: '',
    albumCount: 0,
    permissionType: MediaPermissionType.PublicReadable as MediaPermissionType,
    permissionUserIds: () => [],
    atUsers,
    requestId: text(),
  },
  MediaResponse,
)
export const deleteMedia = removal('/media/delete_media', { mediaId }, FailureCode.MediaDeleted)
export const getMediaChats = ask(
  '/media/get_media_chats',
  { lastScore: '', mediaId, size: 20 },
  MediaChatsResponse,
)
export const getObjectLikes = ask(
  '/media/get_object_likes',
  { objectId: text(), objectType: indexOf(ObjectType), lastScore: '', size: 20 },
  MediaLikesResponse,
)
export const getMediaShareUrl = ask('/media/media_share_url', { mediaId }, UrlResponse)

export const setMediaReadablePermission = change('/media/set_media_readable_permission', {
  mediaId,
  permissionType: indexOf(MediaPermissionType),
})
export const getMediaPermissionUserIds = ask(
  '/media/get_media_permission_user_ids',
  { mediaId },
  UserIdsResponse,
)
export const getMediaPermissionUsers = ask(
  '/media/get_media_permission_users',
  { mediaId, userIds: listOf(text()) },
  SimpleUsersResponse,
)

const maxNum = integer()
const allow = oneOrZero()

export const getMediaSetting = ask('/media_setting/get_media_setting', {}, GetMediaSettingResponse)
export const setMaxMediaComment = change('/media_setting/set_max_media_comment', { maxNum })
export const setMaxMediaLike = change('/media_setting/set_max_media_like', { maxNum })
export const setMaxMediaCommentLike = change('/media_setting/set_max_media_comment_like', { maxNum })
export const setAllowNotFriendCommentMedia = change('/media_setting/set_allow_not_friend_comment_media', {
  allow,
})
export const setAllowNotFriendLikeMedia = change('/media_setting/set_allow_not_friend_like_media', { allow })
export const setAllowNotFriendLikeMediaComment = change(
  '/media_setting/set_allow_not_friend_like_media_comment',
  { allow },
)
