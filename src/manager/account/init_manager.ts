import { lookUp } from '../../answers/look_up'
import { ChatGroupRemarkCache } from '../../cache/groups/chat_group_remark_cache'
import { CollectionCache } from '../../cache/posts/collection_cache'
import { DatabaseManager } from '../../cache/database_manager'
import { LikeCache } from '../../cache/posts/like_cache'
import { UserRemarkCache } from '../../cache/people/user_remark_cache'
import { OSSPlugin } from '../../channel/oss_plugin'
import { HttpApi } from '../../net/http_api'
import { isTokenInvalid, Network } from '../../net/network'
import { DeviceInfo } from '../../utils/device_info'
import { DirectoryInfo } from '../../utils/directory_info'
import { pause } from '../../utils/pause'
import { PreferenceData } from '../../utils/preferences'
import { PrefsChatSetting } from '../settings/prefs_chat_setting'
import { leaveEndedSession } from './sign_in'

/** How long the first screen waits for the server. */
const longestAutoLogin = 5000

/** The steps before the first screen; they can be repeated. */
export const InitManager = {
  async init() {
    PreferenceData.setFirstLaunchTime()
    PreferenceData.setDeviceUUID()
    PreferenceData.loadLoginUser()
    PreferenceData.loadAIActorDescAudioFullSettings()
    PreferenceData.loadAIActorNoAudioSettings()
    await Promise.all([InitManager.initDeviceInfo(), DirectoryInfo.init()])
  },

  initDeviceInfo: () => DeviceInfo.init(),
}

/** Prepares all that the first screen needs, and chooses it. */
export async function toNextPageRouteName({ autoLogin = true } = {}): Promise<'/home' | '/login'> {
  // It reads the preferences at once: the database, which takes longest, needn't wait for the rest.
  const prepared = InitManager.init()
  const user = PreferenceData.loginUser
  if (!user || !PreferenceData.isLogin()) return prepared.then(() => '/login')
  const [isRefused] = await Promise.all([
    prepared.then(() => autoLogin && isSignInRefused()),
    DatabaseManager.init(user),
  ])
  if (isRefused) return '/login'
  await loadStored()
  return '/home'
}

/** What the phone holds already: screens draw people, groups, conversations and hearts by it without waiting. */
async function loadStored() {
  PrefsChatSetting.loadChatSetting()
  await Promise.all([
    UserRemarkCache.loadRemarks(),
    ChatGroupRemarkCache.loadRemarks(),
    LikeCache.load(),
    CollectionCache.load(),
  ])
}

/** Only a clear no of the server ends the sign-in; without an answer the user goes on with what the phone holds. */
async function isSignInRefused(): Promise<boolean> {
  const reply = Network.isNetworkAvailable() && (await renewSignIn())
  if (reply && isTokenInvalid(reply)) await leaveEndedSession()
  // The refusal of the grant may have come first, which ends the sign-in as well.
  if (!PreferenceData.isLogin()) return true
  learnWhetherOpen()
  return false
}

/** The first pictures need a grant to read them, which comes with the new token rather than after it. */
async function renewSignIn() {
  const askForGrant = () => void OSSPlugin.renewGrant().catch(() => {})
  askForGrant()
  const reply = await Promise.race([HttpApi.autoLogin(), pause(longestAutoLogin)])
  // It hangs, too, on a dead connection. Asked for anew, it comes on another.
  if (!reply && OSSPlugin.isGrantOld()) askForGrant()
  return reply
}

/**
 * An account that was asked to close, without a reply, is open if the server still takes its token. Otherwise another
 * phone that takes over some day would seem to have closed it, which deletes its messages here.
 */
function learnWhetherOpen() {
  const { isPerhapsClosed } = PreferenceData
  if (!isPerhapsClosed.getValue()) return
  void lookUp(
    () => HttpApi.check(),
    ({ code }) => code === 0 && isPerhapsClosed.reset(),
  )
}
