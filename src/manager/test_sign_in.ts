import { CollectionCache } from '../cache/collection_cache'
import { ChatGroupRemarkCache } from '../cache/chat_group_remark_cache'
import { GroupCache } from '../cache/group_cache'
import { LikeCache } from '../cache/like_cache'
import { SessionCache } from '../cache/session_cache'
import { UserCache } from '../cache/user_cache'
import { UserRemarkCache } from '../cache/user_remark_cache'
import type { User } from '../model/user'
import { HttpApi } from '../net/http_api'
import { PrefsAISpeakerSetting } from '../utils/prefs_ai_speaker_setting'
import { PrefsChatSetting } from '../utils/prefs_chat_setting'
import { PrefsMediaSetting } from '../utils/prefs_media_setting'
import { PrefsMessageSetting } from '../utils/prefs_message_setting'
import { mqttClient } from './push_client'
import { signIn } from './sign_in'

/** For tests without screens: what the sign-in screen does, and the home screen when it opens. */
export async function signInByCode(email: string): Promise<User> {
  const reply = await HttpApi.emailLogin({ email, verifyCode: '123456' })
  if (reply.code !== 0) throw new Error(reply.msg)
  await signIn(reply.token, reply.user)
  mqttClient.disconnect(true)
  mqttClient.checkConnect()
  return reply.user
}

/** All that the home screen keeps in step with the server, in its order. */
export async function synchronise() {
  await PrefsAISpeakerSetting.syncAISpeakerSetting()
  await PrefsMessageSetting.syncMessageSetting()
  await LikeCache.syncLikes()
  await UserRemarkCache.syncFriendRemarks()
  await UserCache.syncFriends()
  await PrefsChatSetting.syncChatSetting()
  await PrefsMediaSetting.syncMediaSetting()
  await GroupCache.syncGroups()
  await CollectionCache.syncCollections()
  await ChatGroupRemarkCache.syncChatGroupRemarks()
  await SessionCache.followGroups()
}
