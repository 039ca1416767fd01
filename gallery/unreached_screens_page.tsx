import { SelectedVideoEvent } from '../src/eventbus/events'
import { addVideoChat } from '../src/manager/messages/send_chat'
import { addressOf } from '../src/manager/settings/prefs_ai_speaker_setting'
import { MediaPermissionType } from '../src/model/enum/enums'
import { Session } from '../src/model/session'
import { phraseVoice } from '../src/model/voice'
import { appNavigator } from '../src/navigation/navigator'
import type { PageState } from '../src/navigation/page_state'
import { hearPick } from '../src/navigation/picks'
import { routeKinds } from '../src/navigation/route_kinds'
import { HttpApi } from '../src/net/http_api'
import { InvitationDialog } from '../src/page/invitation/invitation_dialog'
import { showToast } from '../src/utils/message'
import { Openers } from './openers'
import { Shown } from './phone'
import { ask, friends, me, server, speaker } from './sandbox_phone'
import { stage, stageName } from './stage'

const tell = (result: unknown) => result && showToast(JSON.stringify(result))
const withFriend = Session.fromFriend(friends[1]!)

async function showInvitationStatus() {
  const { invitationCode } = await ask(HttpApi.genInvitationCode())
  const status = await ask(HttpApi.invitationCodeState({ invitationCode }))
  await appNavigator.push('/invitationStatus', status)
}

async function showTopics() {
  const chatGroupId = await server.group(me.id, '饭搭子')
  const { chatGroup } = await ask(HttpApi.getChatGroupDetail({ chatGroupId }))
  await appNavigator.push('/topicList', { session: Session.fromChatGroup(chatGroup) })
}

function sendVideo(screen: PageState) {
  hearPick(screen, SelectedVideoEvent, ({ path }) => {
    void addVideoChat(withFriend, path, () => void appNavigator.push('/chat', { session: withFriend }))
  })
  void appNavigator.push('/videoSelector', { fromRouteName: stageName })
}

const chooseAudience = () =>
  appNavigator.push('/mediaPermission', {
    permissionType: MediaPermissionType.PublicReadable,
    readableFriendIds: [],
    readableGroupIds: [],
    unReadableFriendIds: [],
    unReadableGroupIds: [],
  })

/** Of a post that is published for it: the app itself publishes for everybody. */
async function showAudience() {
  const permissionType = MediaPermissionType.SomeFriendsReadable
  const { requestId } = await ask(HttpApi.getPublishPermission({ ossPutTypes: [] }))
  const { phrases } = (await ask(HttpApi.getSpeaker(addressOf(speaker)))).speakerIfAny!
  const { media } = await server.as<{ media: { id: string } }>(me.id, HttpApi.addAIMedia.path, {
    ...phraseVoice(speaker, phrases[0]!).fields,
    permissionType,
    permissionUserIds: friends.slice(1, 8).map(({ id }) => id),
    requestId,
  })
  await appNavigator.push('/mediaPermissionUser', { mediaId: media.id, permissionType })
}

async function showActorBrief() {
  const { actors } = await ask(HttpApi.getActorsRecommend({ page: 1, tag: '' }))
  await appNavigator.push('/ai_actor_brief', { actor: actors[0]! })
}

/** A new voice each time, since a training ends with its start. */
async function trainByTenClips() {
  await ask(HttpApi.createSpeaker())
  const { speakers } = await ask(HttpApi.getUserSpeakers({ page: 1 }))
  await appNavigator.push('/upload_ai_speaker_audios', { speaker: speakers[0]! })
}

/** Above the settings, where the change ends. */
function changePhoneNumber() {
  const stop = appNavigator.watch(() => {
    stop()
    void appNavigator.push('/change_phone_number_verify')
  })
  void appNavigator.push('/setting')
}

/** A dialog that only its opener closes. */
function briefly(open: () => unknown) {
  open()
  setTimeout(() => appNavigator.popUntil(stageName), 4000)
}

const openersOn = (screen: PageState) => ({
  '/webview': () => appNavigator.push('/webview', { url: location.href }),
  InvitationDialog: () => appNavigator.show(InvitationDialog, undefined, routeKinds.overlay),
  '/invitationStatus': showInvitationStatus,
  '/albumImageGridView': () => appNavigator.push('/albumImageGridView'),
  '/complaintChat': () => appNavigator.push('/complaintChat', { session: withFriend }),
  '/friendChatSelector': () => appNavigator.push('/friendChatSelector'),
  '/topicList': showTopics,
  '/videoSelector → /startRecord, /videoPreview': () => sendVideo(screen),
  '/mediaPermission → /groupsSelector': () => chooseAudience().then(tell),
  '/mediaPermissionUser': showAudience,
  '/ai_speaker_samples': () => appNavigator.push('/ai_speaker_samples'),
  '/upload_ai_speaker_audios': trainByTenClips,
  '/user_center': () => appNavigator.push('/user_center', { user: me }),
  '/login_records': () => appNavigator.push('/login_records'),
  '/change_phone_number_verify → /change_phone_number': changePhoneNumber,
  '/feedback': () => appNavigator.push('/feedback'),
  // The app shows these three as dialogs without a name.
  '/ai_actor_brief': showActorBrief,
  '/loadingDialog': () => briefly(() => appNavigator.push('/loadingDialog', { description: '正在上传' })),
  '/tryAudioDialog': () => briefly(() => appNavigator.push('/tryAudioDialog')),
})

export default stage(({ screen }) => (
  <Shown name="Every screen that no tap in the app leads to. The code for a new phone number is 1234.">
    <Openers openers={openersOn(screen)} />
  </Shown>
))
