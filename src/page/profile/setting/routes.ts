import { routeKinds } from '../../../navigation/route_kinds'
import type { RouteTable } from '../../../navigation/route_table'

const kind = routeKinds.standard

export const settingRoutes = {
  '/setting': { kind, load: () => import('./setting_page').then(module => module.SettingPage) },
  '/message_setting': {
    kind,
    load: () => import('./server_setting_pages').then(module => module.MessageSettingPage),
  },
  '/media_setting': {
    kind,
    load: () => import('./server_setting_pages').then(module => module.MediaSettingPage),
  },
  '/playerSetting': {
    kind,
    load: () => import('./player_setting_page').then(module => module.PlayerSettingPage),
  },
  '/account_security': {
    kind,
    load: () => import('./account/account_security_page').then(module => module.AccountSecurityPage),
  },
  '/login_records': {
    kind,
    load: () => import('./account/login_records_page').then(module => module.LoginRecordsPage),
  },
  '/change_phone_number_verify': {
    kind,
    load: () => import('./account/phone_number_pages').then(module => module.ChangePhoneNumberVerifyPage),
  },
  '/change_phone_number': {
    kind,
    load: () => import('./account/phone_number_pages').then(module => module.ChangePhoneNumberPage),
  },
  '/logout': { kind, load: () => import('./account/logout_pages').then(module => module.LogoutPage) },
  '/logout_confirm': {
    kind,
    load: () => import('./account/logout_pages').then(module => module.LogoutConfirmPage),
  },
  '/blacklist': { kind, load: () => import('./blacklist_page').then(module => module.BlacklistPage) },
  '/cleanCache': {
    kind,
    load: () => import('./cache/clean_cache_page').then(module => module.CleanCachePage),
  },
  '/cleanChatCache': {
    kind,
    load: () => import('./cache/clean_chat_cache_page').then(module => module.CleanChatCachePage),
  },
  '/complaintUser': {
    kind,
    load: () => import('./complaint_user_page').then(module => module.ComplaintUserPage),
  },
  '/feedback': { kind, load: () => import('./feedback_page').then(module => module.FeedbackPage) },
  '/question': { kind, load: () => import('./question_page').then(module => module.QuestionPage) },
  '/about': { kind, load: () => import('./about_page').then(module => module.AboutPage) },
} satisfies Partial<RouteTable>
