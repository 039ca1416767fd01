import { InvitationStatusPage } from '../src/page/invitation/invitation_status_page'
import { InvitationCodeInfo, InviteUserInfo } from '../src/net/response/account_responses'
import { User } from '../src/model/user'
import { PermissionDialog } from '../src/page/permission_dialog'
import { StartNotice } from '../src/page/start_notice'
import { routeKinds } from '../src/navigation/route_kinds'
import { appNavigator } from '../src/navigation/navigator'
import { SendCodeButton } from '../src/widget/send_code_button'
import { SendCodeButtonState } from '../src/widget/send_code_state'
import { BaseResponse } from '../src/net/response/base_response'
import { page, PageState } from '../src/navigation/page_state'
import { people } from './demo'
import { Openers } from './openers'
import { stage } from './stage'

const sendCode = new SendCodeButtonState()
const request = async () => {
  await new Promise(resolve => setTimeout(resolve, 1000))
  return new BaseResponse(0, '')
}

const now = Math.floor(Date.now() / 1000)
const invitation = (validDuration: number, count: number) => ({
  invitationCode: InvitationCodeInfo.of({ code: 'A8K2QX', validDuration }),
  users: people.slice(0, count).map(person => User.fromSimpleUser(person)),
  inviteUsersInfo: people.map((_, index) => InviteUserInfo.of({ loginTime: String(now - index * 70) })),
})

class NoticeState extends PageState {}
const Notice = page(NoticeState, () => <StartNotice text="启动失败，请重试" action="重试" />)

const openers: Record<string, () => unknown> = {
  microphone: () => appNavigator.show(PermissionDialog, { permission: 'microphone' }),
  camera: () => appNavigator.show(PermissionDialog, { permission: 'camera' }),
  threeInvited: () => appNavigator.show(InvitationStatusPage, invitation(3700, 3), routeKinds.standard),
  fiveInvited: () => appNavigator.show(InvitationStatusPage, invitation(65, 5), routeKinds.standard),
  startFailed: () => appNavigator.show(Notice, undefined),
}

/** Screens of the way into the app that one seldom sees. */
export default stage(() => (
  <>
    <SendCodeButton state={sendCode} onTap={() => void sendCode.request(request)} />
    <Openers openers={openers} />
  </>
))
