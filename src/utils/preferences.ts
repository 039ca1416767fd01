import { phone } from '../channel/phone'
import { account } from '../model/account'
import { User } from '../model/user'
import { PrefEntity } from './pref_entity'

/** Entries that belong to the signed-in user: sign-out puts them back to their defaults. */
const ofUser = {
  userInfo: JSON.stringify(new User().toJson()),
  token: '',
  /** The identity under which the push connection runs before sign-in. */
  tempUserId: '',
  tempToken: '',
  /** The address or number whose code is awaited on the sign-in page, and since when, in seconds since the epoch. */
  codeSentTo: '',
  codeSentAt: 0,
  /** The server was asked to close the account, and hasn't said what became of that. */
  isPerhapsClosed: false,
  isShowPrivacyDialog: false,
  isHideNotification: false,

  // What has been fetched from the server in full since sign-in.
  friendsVersion: '',
  /** A newer version that the server has told of, until the friends follow it. */
  unmergedFriendsVersion: '',
  isFriendsSync: false,
  isFriendRemarksSync: false,
  isGroupsSync: false,
  isCollectionsSync: false,
  isLikesSync: false,
  isChatGroupRemarksSync: false,
  isChatSettingSync: false,
  isMessageSettingSync: false,
  isMediaSettingSync: false,
  isAISpeakerSettingSync: false,

  // Kept by the server and mirrored here.
  chatSessionTopIds: [] as string[],
  chatSessionDoNotDisturbIds: [] as string[],
  chatSessionHideNicknameIds: [] as string[],
  showInAppNotification: true,
  showNotificationDetail: true,
  allowNotFriendCommentMedia: true,
  allowNotFriendLikeMedia: true,
  allowNotFriendLikeMediaComment: true,
  maxMediaComment: 1000,
  maxMediaLike: 1000,
  maxMediaCommentLike: 1000,
  /** The AI voice in use, as JSON. */
  aiSpeaker: '',
  /** What last stood above the conversations, as JSON. */
  aiSections: '{}',

  /** The device voice for spoken text: its name followed directly by its locale. */
  ttsVoiceName: '',
  ttsSpeechRate: 0.5,
  ttsPitch: 1,
  imagePlaySeconds: 3,
  volumeOffWhenPlay: false,
  isAutoFitImage: true,
  isAutoFitText: true,
  isAutoFitFilter: true,
  /** JSON objects of an AI actor's id to a truth value. */
  aiActorNoAudioSettings: '{}',
  aiActorDescAudioFullSettings: '{}',
  /** The talks of others with the user's stand-in that he has ended: the server doesn't say who did. */
  endedTalks: [] as string[],
  unreadFriendMediaCount: 0,
  recommendUsers: [] as string[],
  lastRecommendUsersTime: 0,
}

/** Entries that belong to the phone. */
const ofDevice = {
  deviceUUID: '',
  /** Milliseconds since the epoch. */
  firstLaunchTime: 0,
  /** A JSON object: for each user who has signed in here, by id, the files that his messages needed as he left. */
  unsentFiles: '{}',
  hasShowInAppReview: false,
  isAutoSyncStatusFilter: true,
  isRequestCameraPermission: false,
  isRequestMicrophonePermission: false,
  isRequestPhotosPermission: false,
  isRequestVideosPermission: false,
  isRequestAudioPermission: false,
  isRequestStoragePermission: false,
}

type Widened<T> = T extends string ? string : T extends number ? number : T extends boolean ? boolean : T
type Entries<T> = {
  readonly [K in keyof T]: PrefEntity<Widened<T[K]> & (string | number | boolean | string[])>
}

function entries<T extends Record<string, string | number | boolean | string[]>>(defaults: T): Entries<T> {
  const pairs = Object.entries(defaults).map(([key, value]) => [key, new PrefEntity(key, value)])
  return Object.fromEntries(pairs) as Entries<T>
}

const userEntries = entries(ofUser)

type ActorSettings = Map<string, boolean>
type ActorEntry = 'aiActorNoAudioSettings' | 'aiActorDescAudioFullSettings'

function actorSettings(entry: ActorEntry): ActorSettings {
  return new Map(Object.entries(JSON.parse(userEntries[entry].getValue()) as Record<string, boolean>))
}

function saveActorSetting(entry: ActorEntry, actorId: string, isOn: boolean) {
  const settings = actorSettings(entry).set(actorId, isOn)
  userEntries[entry].setVal(JSON.stringify(Object.fromEntries(settings)))
}

/** Every setting and the sign-in identity. Reading and writing is synchronous and survives an immediate end. */
export const PreferenceData = {
  ...userEntries,
  ...entries(ofDevice),

  currentAIActorNoAudioSettings: new Map() as ActorSettings,
  currentAIActorDescAudioFullSettings: new Map() as ActorSettings,

  get loginUser(): User | undefined {
    return account.loginUser
  },

  getToken: () => userEntries.token.getValue(),
  saveToken: (token: string) => userEntries.token.setVal(token),
  isLogin: () => userEntries.token.getValue() !== '',

  getTempUserId: () => userEntries.tempUserId.getValue(),
  getTempToken: () => userEntries.tempToken.getValue(),
  saveTempUserData(tempUserId: string, tempToken: string) {
    userEntries.tempUserId.setVal(tempUserId)
    userEntries.tempToken.setVal(tempToken)
  },

  /** Stores the user; the one in memory changes with `loadLoginUser`. */
  saveUserInfo: (user: User) => userEntries.userInfo.setVal(JSON.stringify(user.toJson())),

  getUserInfo(): User | undefined {
    const user = User.fromJson(JSON.parse(userEntries.userInfo.getValue()))
    return user.id ? user : undefined
  },

  loadLoginUser() {
    const user = PreferenceData.getUserInfo()
    if (!user) return
    if (user.id !== account.loginUser?.id) account.changed()
    account.loginUser = user
  },

  setDeviceUUID() {
    if (!PreferenceData.deviceUUID.getValue()) PreferenceData.deviceUUID.setVal(crypto.randomUUID())
  },

  setFirstLaunchTime() {
    if (!PreferenceData.firstLaunchTime.getValue()) PreferenceData.firstLaunchTime.setVal(Date.now())
  },

  loadAIActorNoAudioSettings() {
    PreferenceData.currentAIActorNoAudioSettings = actorSettings('aiActorNoAudioSettings')
  },
  loadAIActorDescAudioFullSettings() {
    PreferenceData.currentAIActorDescAudioFullSettings = actorSettings('aiActorDescAudioFullSettings')
  },
  saveAIActorNoAudioSettings: (actorId: string, isOn: boolean) =>
    saveActorSetting('aiActorNoAudioSettings', actorId, isOn),
  saveAIActorDescAudioFullSettings: (actorId: string, isOn: boolean) =>
    saveActorSetting('aiActorDescAudioFullSettings', actorId, isOn),

  saveChatSessionTopIds: (ids: string[]) => userEntries.chatSessionTopIds.setVal(ids),
  saveChatSessionDoNotDisturbIds: (ids: string[]) => userEntries.chatSessionDoNotDisturbIds.setVal(ids),
  saveChatSessionHideNicknameIds: (ids: string[]) => userEntries.chatSessionHideNicknameIds.setVal(ids),

  /** Asks the app store for its review prompt, once for each installation. */
  async checkShouldShowInAppReview() {
    if (PreferenceData.hasShowInAppReview.getValue()) return
    if (await phone().invoke('review', 'isAvailable')) await phone().invoke('review', 'request')
    PreferenceData.hasShowInAppReview.setVal(true)
  },

  /** Sign-out: whatever belonged to the user, in the store and in memory, is back at its default. */
  cleanUserInfo() {
    account.changed()
    account.loginUser = undefined
    account.hideNicknameIds = []
    account.doNotDisturbIds = []
    account.topIds = []
    PreferenceData.currentAIActorNoAudioSettings = new Map()
    PreferenceData.currentAIActorDescAudioFullSettings = new Map()
    for (const entry of Object.values(userEntries)) entry.reset()
  },
}
