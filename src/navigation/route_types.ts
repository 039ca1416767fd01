import type { ComponentChildren } from 'preact'
import type { AIActor } from '../model/ai_actor'
import type { AISpeaker } from '../model/ai_speaker'
import type { AIStandInSetting } from '../model/ai_stand_in'
import type { Audio } from '../model/audio'
import type { Media } from '../model/chat'
import type { ChatData } from '../model/chat_data'
import type { ChatGroup } from '../model/chat_group'
import type { NotificationSource, PageType, PermissionKind, SearchType } from '../model/enum/app_state'
import type { MediaPermissionType, ObjectType } from '../model/enum/enums'
import type { Language } from '../model/enum/named_enums'
import type { AIStandInSelectType } from '../model/enum/stand_in_select_type'
import type { Group } from '../model/group'
import type { Session } from '../model/session'
import type { Topic } from '../model/topic'
import type { SimpleUser, User } from '../model/user'
import type { Video } from '../model/video'
import type { BaseResponse } from '../net/response/base_response'
import type { InvitationCodeInfo, InviteUserInfo } from '../net/response/account_responses'

/** A button of a checklist dialog. Colours are 0xAARRGGBB. */
export interface DialogButton {
  backgroundColor: number
  textColor: number
  buttonText: string
  onTap: () => void
}

/** Who may see a post that is being written. */
export interface MediaPermissionChoice {
  permissionType: MediaPermissionType
  readableFriendIds: string[]
  readableGroupIds: string[]
  unReadableFriendIds: string[]
  unReadableGroupIds: string[]
}

/** Photos that are being picked, on one screen after another. */
interface PhotoPick {
  selectedPaths: string[]
  maxSelectCount: number
  /** Of the button that ends the pick, and of the screen to which that returns. */
  sendText: string
  fromRouteName: string
}

/** What a screen is opened with, and what it is left with. Values are live objects, passed by reference. */
interface Route<Args, Result = void> {
  args: Args
  result: Result
}

/** Every screen by the name under which it is opened. */
export interface Routes {
  '/login': Route<void>
  '/home': Route<{ pageType?: PageType } | void>
  '/support': Route<void>
  '/webview': Route<{ url: string }>
  '/invitationStatus': Route<{
    inviteUsersInfo: InviteUserInfo[]
    users: User[]
    invitationCode: InvitationCodeInfo
  }>
  '/permissionDialog': Route<{ permission: PermissionKind }>
  '/editProfile': Route<void>
  '/tipDialog': Route<{ imagePath?: string; description: string; buttonText: string }>
  '/loadingDialog': Route<{ description: string }>
  '/robotWakeUpDialog': Route<{ speakerId: string }>
  '/tryAudioDialog': Route<void>
  '/checkStartGenAISpeakerDialog': Route<{
    description: ComponentChildren
    errorTip: string
    warningTip: string
    buttonsData: DialogButton[]
  }>
  '/aiStandInSettingTipDialog': Route<{ tip: string }>
  '/albumImageGridView': Route<void>
  '/chat': Route<{ session: Session }>
  '/chatSetting': Route<{ session: Session; isFriend: boolean }>
  '/complaintChat': Route<{ session: Session }>
  '/notificationList': Route<{ source: NotificationSource }>
  '/addChatGroup': Route<{ selectedUsers: User[] }>
  '/chatGroupMembers': Route<{ chatGroup: ChatGroup }>
  '/chatGroupManage': Route<{ chatGroup: ChatGroup }>
  '/setChatGroupName': Route<{ chatGroup: ChatGroup }>
  '/setChatGroupRemark': Route<{ chatGroup: ChatGroup }>
  '/setChatGroupAnnouncement': Route<{ chatGroup: ChatGroup }>
  '/setChatGroupNickname': Route<{ chatGroup: ChatGroup }>
  '/setChatGroupLeader': Route<{ chatGroup: ChatGroup }>
  '/addChatGroupMembers': Route<{ chatGroup: ChatGroup }>
  '/removeChatGroupMembers': Route<{ chatGroup: ChatGroup }>
  '/addChatGroupManagers': Route<{ chatGroup: ChatGroup }>
  '/removeChatGroupManagers': Route<{ chatGroup: ChatGroup }>
  /** The card of a group: with a `message` it shows that, and without one a button that joins by `profileId`. */
  '/chatGroupDetailDialog': Route<{
    chatGroup: ChatGroup
    totalMemberCount: number
    message: string
    profileId: string
  }>
  '/at_chat_group_user_selector': Route<{ chatGroup: ChatGroup }, User[]>
  '/friendList': Route<void>
  '/addFriend': Route<void>
  '/addFriendRequest': Route<{ user: User }>
  '/friendRequestDialog': Route<
    { notificationId: string; isAccept: boolean; user: SimpleUser; description: string },
    true
  >
  '/editFriendRemark': Route<{ user: User }>
  '/recommendUsers': Route<void>
  '/friendChatSelector': Route<void>
  '/friendsSelector': Route<
    { selectedUserIds: string[]; title: string; actionText: string; skipSelectedUserIds: boolean },
    string[]
  >
  '/groupsSelector': Route<{ selectedGroupIds: string[] }, string[]>
  '/groupList': Route<void>
  '/addGroup': Route<void, Group>
  '/editGroup': Route<{ group: Group }, Group>
  '/search': Route<void>
  '/searchUser': Route<{ content: string }>
  '/searchByType': Route<{ keyValue: string; searchType: SearchType }>
  /** `keyValue` is shown as it was typed; `key` is what the messages contain. */
  '/keyChats': Route<{ session: Session; keyValue: string; key: string }>
  '/QRCodeScan': Route<void>
  '/chatPlayer': Route<{ session: Session; chatData: ChatData }>
  '/chatPlayerList': Route<{ session: Session; chatData: ChatData }>
  '/topicPlayer': Route<{ session: Session; topicId: string }>
  '/topicList': Route<{ session: Session }>
  '/editTopicPermission': Route<{ topic: Topic }, Topic>
  '/photoSelector': Route<Omit<PhotoPick, 'selectedPaths'>>
  '/videoSelector': Route<{ fromRouteName: string }>
  '/photosPreview': Route<PhotoPick & { path: string }>
  '/videoPreview': Route<{ path: string; fromRouteName: string }>
  '/takePicture': Route<PhotoPick & { isFromAvatarSelector: boolean }, string>
  '/startRecord': Route<{ fromRouteName: string }>
  '/imageDetail': Route<{
    largePath: string
    thumbnailPath: string
    imageErrorResponse?: BaseResponse
    bottomWidget?: ComponentChildren
    imageBytes?: Uint8Array
    isLocal: boolean
  }>
  '/gallery': Route<{ index: number; urls: string[] }>
  '/videoDetail': Route<{
    video?: Video
    vid: string
    playErrorResponse?: BaseResponse
    bottomWidget?: ComponentChildren
  }>
  '/audio': Route<{ audio: Audio }>
  '/text': Route<{ title: string; text: string; atUserMap: Map<string, string> }>
  '/chatHistory': Route<{ session: Session; chatData: ChatData }>
  '/searchChat': Route<{ session: Session }>
  '/selectChatGroupMembers': Route<{ session: Session }>
  '/searchChatByUser': Route<{ session: Session; user: User }>
  '/searchAudioChat': Route<{ session: Session }>
  '/searchImageChat': Route<{ session: Session }>
  '/searchVideoChat': Route<{ session: Session }>
  '/mediaPlayer': Route<{ media: Media; isFromFriend: boolean }>
  '/mediaPlayerList': Route<
    {
      media: Media
      medias: Media[]
      isFromFriend: boolean
      isLoadAllLatestData: boolean
      isLoadAllPreviousData: boolean
    },
    Media
  >
  '/mediaDetail': Route<{ mediaId: string; albumIndex: number }>
  '/mediaLikes': Route<{ objectId: string; objectType: ObjectType }>
  '/mediaShare': Route<{ media: Media }>
  '/mediaPermission': Route<MediaPermissionChoice, MediaPermissionChoice>
  '/editMediaPermission': Route<{ mediaId: string; permissionType: MediaPermissionType }>
  '/mediaPermissionUser': Route<{ mediaId: string; permissionType: MediaPermissionType }>
  '/addMedia': Route<void>
  '/camera': Route<{ isFromHomePage: boolean; videoIndex: number }>
  '/at_friends_selector': Route<void, User[]>
  '/editVideo': Route<{ videoPaths: string[] }>
  '/mediaVideoSelector': Route<{ isFromHomePage?: boolean; videoIndex?: number }>
  '/mediaVideoPreview': Route<{ path: string; isFromHomePage: boolean; videoIndex: number }>
  '/ai_actor_list': Route<void>
  '/user_ai_actor_list': Route<void>
  '/user_ai_actor_session_list': Route<void>
  '/ai_actor_chat': Route<{ actorId: string; audioDescTtsJobId: string }>
  '/add_ai_actor': Route<{ speaker?: AISpeaker }>
  '/edit_ai_actor': Route<{ actorId: string }>
  '/ai_actor_brief': Route<{ actor: AIActor }>
  '/ai_speaker_list': Route<{ isFromHome: boolean; isFromSelector: boolean }, AISpeaker>
  '/ai_user_speaker_list': Route<{ isFromSelector: boolean }, AISpeaker>
  '/ai_speaker_detail': Route<{ modelId: string; modelType: number; speakerId: string }>
  '/ai_speaker_samples': Route<void>
  '/aiSpeakerShare': Route<{ speaker: AISpeaker }>
  '/editAISpeakerName': Route<{ speaker: AISpeaker }, AISpeaker>
  '/editAISpeakerPermission': Route<{ speaker: AISpeaker }, AISpeaker>
  '/upload_ai_speaker_audio': Route<{ speaker: AISpeaker }>
  '/upload_ai_speaker_audios': Route<{ speaker: AISpeaker }>
  '/androidLocalAudioList': Route<void>
  '/processAudioList': Route<{
    language: Language
    audioPath: string
    pcmPath: string
    onAudioAvailable: (asrRequestId: string, audio: Audio) => void
  }>
  '/ai_stand_in_settings': Route<void>
  '/ai_stand_in_single_settings': Route<{ settingKey: string }>
  '/ai_stand_in_speaker_selector': Route<void, AISpeaker>
  '/editAIStandInSettingName': Route<{ id: string; name: string }>
  '/editAIStandInSettingDesc': Route<{ id: string; settingDesc: string }>
  '/editAIStandInSettingAudioDesc': Route<{ settings: AIStandInSetting }>
  '/ai_stand_in_setting_images': Route<void>
  '/ai_stand_in_list': Route<{ aiStandInSelectType: AIStandInSelectType }>
  '/user_ai_stand_in': Route<void>
  '/ai_stand_in_chat': Route<{ chatUser: SimpleUser; sessionId: string }>
  '/ai_stand_in_chat_history': Route<{ chatUser: SimpleUser }>
  '/user_ai_stand_in_chat_history': Route<{ chatUser: SimpleUser }>
  '/user_profile': Route<{ user: User; isFromHomePage?: boolean }>
  '/user_center': Route<{ user: User }>
  '/updateProfile': Route<void>
  '/editName': Route<{ user: User }, User>
  '/editDescription': Route<{ user: User }, User>
  '/editGender': Route<{ user: User }, User>
  '/editBirthday': Route<{ user: User }, User>
  '/editLocation': Route<{ user: User }, User>
  '/editUID': Route<{ user: User }, User>
  '/editUserCover': Route<{ user: User; height: number; sigma: number }>
  /** `isFromPicker`: the picture comes from the phone's own picker, and the page stands for the phone's cropper. */
  '/cropPhoto': Route<{ file: Blob; isFromPicker?: boolean }, Uint8Array>
  '/cropUserCover': Route<{ file: Blob }, Uint8Array>
  '/albumSelector': Route<{ title: string }>
  '/personalQRCodePage': Route<{ user: User }>
  '/editStatus': Route<void>
  '/collectionList': Route<void>
  '/setting': Route<void>
  '/message_setting': Route<void>
  '/media_setting': Route<void>
  '/playerSetting': Route<void>
  '/account_security': Route<void>
  '/login_records': Route<void>
  '/change_phone_number_verify': Route<void>
  '/change_phone_number': Route<{ requestId: string }>
  '/logout': Route<void>
  '/logout_confirm': Route<void>
  '/blacklist': Route<void>
  '/cleanCache': Route<void>
  '/cleanChatCache': Route<{
    chatUser?: User
    chatGroup?: ChatGroup
    chats: ChatData[]
    cacheChatsSize: Map<string, number>
  }>
  '/complaintUser': Route<{ media: Media }>
  '/feedback': Route<void>
  '/question': Route<void>
  '/about': Route<void>
}

export type RouteName = keyof Routes
export type ArgsOf<N extends RouteName> = Routes[N]['args']
export type ResultOf<N extends RouteName> = Routes[N]['result']
