import { phone } from '../../channel/phone'
import { OSSPutType } from '../../model/enum/enums'
import { indexOf, listOf, text, type JsonMap } from '../../model/json'
import { nowInSeconds } from '../../model/time'
import { DeviceInfo } from '../../utils/device_info'
import { encryptByAES } from '../../utils/encrypt'
import { PreferenceData } from '../../utils/preferences'
import { HttpRequestType, Network } from '../network'
import {
  AutoLoginResponse,
  GenInvitationCodeResponse,
  InvitationCodeStateResponse,
  LoginResponse,
  QuestionsResponse,
  TempLoginResponse,
} from '../response/account_responses'
import { GetPublishPermissionResponse, GetResourcePermissionResponse } from '../response/grant_responses'
import { ScanQRCodeResponse } from '../response/user_responses'
import { ask, change, post, seenAs } from './endpoint'

const device = {
  platform: () => DeviceInfo.androidInfoMap.platform,
  uuid: () => DeviceInfo.androidInfoMap.uuid,
  brand: () => DeviceInfo.androidInfoMap.brand,
  name: () => DeviceInfo.androidInfoMap.name,
  systemVersion: () => DeviceInfo.androidInfoMap.systemVersion,
}

/** Shows the server that the app itself asks for a code, and that it does so now. */
const proofFor = (account: string) => (body: JsonMap) =>
  encryptByAES(`${String(body[account])}#${nowInSeconds()}`)

/** The identity under which the push connection runs before sign-in. */
const temporaryIdentity = { tempUserId: PreferenceData.getTempUserId, tempToken: PreferenceData.getTempToken }

export const tempLogin = post('/login/temp_login', temporaryIdentity, TempLoginResponse)

export const sendLoginVerifyCode = post('/login/send_login_verify_code', {
  phoneNumber: text(),
  data: proofFor('phoneNumber'),
})
export const sendLoginEmail = post('/login/send_login_email', { email: text(), data: proofFor('email') })

export const login = post(
  '/login/login',
  { invitationCode: '', phoneNumber: text(), verifyCode: text(), ...device },
  LoginResponse,
)
export const emailLogin = post(
  '/login/email_login',
  { email: text(), verifyCode: text(), ...device },
  LoginResponse,
)

// Accepted only: who signed in is pushed to the temporary identity.
export const googleLogin = post('/login/google_login', {
  ...temporaryIdentity,
  accessToken: text(),
  identityToken: text(),
  ...device,
})
export const appleLogin = post('/login/apple_login', {
  ...temporaryIdentity,
  email: text(),
  fullName: text(),
  identityToken: text(),
  ...device,
})
export const appleLoginCallbackURL = () => Network.fullHttpPath('/login/zelmar_apple_login_callback')

export const genInvitationCode = change('/login/gen_invitation_code', {}, GenInvitationCodeResponse)
export const invitationCodeState = post(
  '/login/invitation_code_state',
  { invitationCode: text() },
  InvitationCodeStateResponse,
)

/** Whether the sign-in token still counts. */
export const check = ask('/user/check', {})

export const renewToken = post('/user/auto_login', device, AutoLoginResponse)

/** Signs in again with the stored token and stores the new one. */
export async function autoLogin() {
  const reply = await renewToken()
  if (reply.code === 0 && reply.token) PreferenceData.saveToken(reply.token)
  return reply
}

/** Names the kinds of all files to upload; a text message asks with an empty list. */
export const getPublishPermission = post(
  '/user/get_publish_permission',
  { ossPutTypes: listOf(indexOf(OSSPutType)) },
  GetPublishPermissionResponse,
)
export const getResourcePermission = ask('/user/get_resource_permission', {}, GetResourcePermissionResponse)

export const addException = post('/exception/add_exception', {
  content: text(),
  version: () => phone().appVersion,
  deviceInfo: () => JSON.stringify(DeviceInfo.androidInfoMap),
})

export const getQuestions = ask('/feedback/get_questions', {}, QuestionsResponse)

/** Asks the address that a scanned code holds. */
export async function getQRCodeResultByProfileUrl(url: string) {
  return seenAs(ScanQRCodeResponse, await Network.request(url, {}, true, HttpRequestType.GET))
}
