import { integer, text } from '../../model/json'
import {
  GetLatestLoginRecordsResponse,
  GetUserLoginInfoResponse,
  UserInfoResponse,
} from '../response/account_responses'
import { RequestIdResponse, UrlResponse } from '../response/shared_responses'
import { GetRecommendUsersResponse, SearchUserResponse } from '../response/user_responses'
import { id } from './body_fields'
import { ask, change, make, post } from './endpoint'

const verifyCode = text()
const phoneNumber = text()
const requestId = text()

export const getRecommendUsers = ask('/user/get_recommend_users', {}, GetRecommendUsersResponse)
export const searchUser = ask('/user/search_user', { key: text() }, SearchUserResponse)
export const getUserProfileUrl = ask('/user/user_profile_url', { userId: text() }, UrlResponse)

export const getUserLoginInfo = ask('/user/get_user_login_info', {}, GetUserLoginInfoResponse)
export const getLatestLoginRecords = ask('/user/get_latest_login_records', {}, GetLatestLoginRecordsResponse)
/** `uuid` is the device's. */
export const deleteLoginRecord = change('/user/delete_login_record', { uuid: id() })

// Changing the phone number: a code to the account, then one to the new number.
export const sendVerifyChangePhoneNumberCode = post('/user/send_verify_change_phone_number_code', {})
export const verifyChangePhoneNumber = post(
  '/user/verify_change_phone_number',
  { verifyCode },
  RequestIdResponse,
)
export const sendChangePhoneNumberCode = post('/user/send_change_phone_number_code', {
  requestId,
  phoneNumber,
})
export const changePhoneNumber = make(
  '/user/change_phone_number',
  { phoneNumber, verifyCode },
  UserInfoResponse,
)

// Deleting the account, confirmed by phone, by e-mail or by both.
export const sendLogoutVerifyCode = post('/user/send_logout_verify_code', {})
export const sendLogoutEmail = post('/user/send_logout_email', {})
export const logoutUserAccount = make('/user/logout_user_account', { verifyCode })
export const logoutUserEmailAccount = make('/user/logout_email_user_account', { verifyCode })

export const updateUserName = change('/user/update_user_name', { name: text() }, UserInfoResponse)
export const updateUserAvatar = change(
  '/user/update_user_avatar',
  { avatar: text(), requestId },
  UserInfoResponse,
)
export const updateUserCover = change(
  '/user/update_user_cover',
  { cover: text(), requestId },
  UserInfoResponse,
)
/** Seconds since the epoch at the day's local midnight. */
export const updateUserBirthday = change(
  '/user/update_user_birthday',
  { birthday: integer() },
  UserInfoResponse,
)
export const updateUserDescription = change(
  '/user/update_user_description',
  { description: text() },
  UserInfoResponse,
)
export const updateUserGender = change('/user/update_user_gender', { gender: integer() }, UserInfoResponse)
export const updateUserLocation = change(
  '/user/update_user_location',
  { area: text(), district: text() },
  UserInfoResponse,
)
export const updateUserUID = change('/user/update_user_uid', { uid: text() }, UserInfoResponse)
