import { type RouteTable, standard } from '../../../navigation/route_table'

export const settingRoutes = {
  '/setting': standard(() => import('./setting_page'), 'SettingPage'),
  '/message_setting': standard(() => import('./server_setting_pages'), 'MessageSettingPage'),
  '/media_setting': standard(() => import('./server_setting_pages'), 'MediaSettingPage'),
  '/playerSetting': standard(() => import('./player_setting_page'), 'PlayerSettingPage'),
  '/account_security': standard(() => import('./account/account_security_page'), 'AccountSecurityPage'),
  '/login_records': standard(() => import('./account/login_records_page'), 'LoginRecordsPage'),
  '/change_phone_number_verify': standard(
    () => import('./account/phone_number_pages'),
    'ChangePhoneNumberVerifyPage',
  ),
  '/change_phone_number': standard(() => import('./account/phone_number_pages'), 'ChangePhoneNumberPage'),
  '/logout': standard(() => import('./account/logout_pages'), 'LogoutPage'),
  '/logout_confirm': standard(() => import('./account/logout_pages'), 'LogoutConfirmPage'),
  '/blacklist': standard(() => import('./blacklist_page'), 'BlacklistPage'),
  '/cleanCache': standard(() => import('./cache/clean_cache_page'), 'CleanCachePage'),
  '/cleanChatCache': standard(() => import('./cache/clean_chat_cache_page'), 'CleanChatCachePage'),
  '/complaintUser': standard(() => import('./complaint_user_page'), 'ComplaintUserPage'),
  '/feedback': standard(() => import('./feedback_page'), 'FeedbackPage'),
  '/question': standard(() => import('./question_page'), 'QuestionPage'),
  '/about': standard(() => import('./about_page'), 'AboutPage'),
} satisfies Partial<RouteTable>
