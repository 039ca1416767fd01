import { route } from '../api'
import { table, type World } from '../world'

/** As the phone sends and reads them: yes and no are 1 and 0. */
const messageDefaults = { showInAppNotification: 1, showNotificationDetail: 1 }
const postDefaults = {
  allowNotFriendComment: 1,
  allowNotFriendLike: 1,
  allowNotFriendLikeComment: 1,
  maxMediaComment: 1000,
  maxMediaLike: 1000,
  maxMediaCommentLike: 1000,
}

const messageSettings = table<typeof messageDefaults>('messageSettings')
const postSettings = table<typeof postDefaults>('postSettings')

export const postSettingsOf = (world: World, userId: string) =>
  postSettings(world).get(userId) ?? postDefaults

route(
  '/message_setting/get_message_setting',
  ({ user, world }) => messageSettings(world).get(user.id) ?? messageDefaults,
)
route('/media_setting/get_media_setting', ({ user, world }) => postSettingsOf(world, user.id))

for (const [path, key] of [
  ['set_show_in_app_notification', 'showInAppNotification'],
  ['set_show_notification_detail', 'showNotificationDetail'],
] as const) {
  route(`/message_setting/${path}`, ({ user, body, world }) => {
    const settings = messageSettings(world).get(user.id) ?? messageDefaults
    messageSettings(world).set(user.id, { ...settings, [key]: Number(body.flag('show')) })
  })
}

for (const [path, key, sentAs] of [
  ['set_allow_not_friend_comment_media', 'allowNotFriendComment', 'allow'],
  ['set_allow_not_friend_like_media', 'allowNotFriendLike', 'allow'],
  ['set_allow_not_friend_like_media_comment', 'allowNotFriendLikeComment', 'allow'],
  ['set_max_media_comment', 'maxMediaComment', 'maxNum'],
  ['set_max_media_like', 'maxMediaLike', 'maxNum'],
  ['set_max_media_comment_like', 'maxMediaCommentLike', 'maxNum'],
] as const) {
  route(`/media_setting/${path}`, ({ user, body, world }) => {
    postSettings(world).set(user.id, { ...postSettingsOf(world, user.id), [key]: body.integer(sentAs) })
  })
}
