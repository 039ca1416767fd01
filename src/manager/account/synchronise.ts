import { ChatGroupRemarkCache } from '../../cache/groups/chat_group_remark_cache'
import { CollectionCache } from '../../cache/posts/collection_cache'
import { GroupCache } from '../../cache/people/group_cache'
import { LikeCache } from '../../cache/posts/like_cache'
import { SessionCache } from '../../cache/conversations/session_cache'
import { UserCache } from '../../cache/people/user_cache'
import { UserRemarkCache } from '../../cache/people/user_remark_cache'
import { account } from '../../model/account'
import { fireException } from '../../utils/exceptions'
import { PrefsAISpeakerSetting } from '../settings/prefs_ai_speaker_setting'
import { PrefsChatSetting } from '../settings/prefs_chat_setting'
import { PrefsMediaSetting } from '../settings/prefs_media_setting'
import { PrefsMessageSetting } from '../settings/prefs_message_setting'
import { PrefsPlayerSetting } from '../settings/prefs_player_setting'

const synchronisations = [
  () => PrefsAISpeakerSetting.syncAISpeakerSetting(),
  () => PrefsMessageSetting.syncMessageSetting(),
  () => LikeCache.syncLikes(),
  () => UserRemarkCache.syncFriendRemarks(),
  () => UserCache.syncFriends(),
  () => PrefsChatSetting.syncChatSetting(),
  () => PrefsMediaSetting.syncMediaSetting(),
  () => GroupCache.syncGroups(),
  () => CollectionCache.syncCollections(),
  () => ChatGroupRemarkCache.syncChatGroupRemarks(),
  () => SessionCache.followGroups(),
]

/** Fetches what the server keeps for the user, one after another. One that fails holds up none of the others. */
export async function synchronise(isWanted = () => true) {
  const isSameAccount = account.watch()
  // The phone's voices need no server, so a slow network must not hold them up.
  PrefsPlayerSetting.syncTtsSetting().catch(fireException)
  for (const step of synchronisations) {
    if (!isSameAccount() || !isWanted()) return
    await step().catch(fireException)
  }
}
