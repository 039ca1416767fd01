import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const standInRoutes = {
  '/ai_stand_in_settings': {
    kind: routeKinds.standard,
    load: async () => (await import('./answers/answer_pages')).AIStandInSettingPage,
  },
  '/ai_stand_in_single_settings': {
    kind: routeKinds.overlay,
    load: async () => (await import('./answers/answer_pages')).AIStandInSettingSinglePage,
  },
  '/ai_stand_in_speaker_selector': {
    kind: routeKinds.standard,
    load: async () => (await import('./own/speaker_selector')).AIStandInSpeakerSelector,
  },
  '/editAIStandInSettingName': {
    kind: routeKinds.overlay,
    load: async () => (await import('./own/text_editors')).EditAIStandInSettingNamePage,
  },
  '/editAIStandInSettingDesc': {
    kind: routeKinds.overlay,
    load: async () => (await import('./own/text_editors')).EditAIStandInSettingDescPage,
  },
  '/editAIStandInSettingAudioDesc': {
    kind: routeKinds.overlay,
    load: async () => (await import('./own/text_editors')).EditAIStandInSettingAudioDescPage,
  },
  '/ai_stand_in_setting_images': {
    kind: routeKinds.overlay,
    load: async () => (await import('./own/images_page')).AIStandInSettingImagesPage,
  },
  '/ai_stand_in_list': {
    kind: routeKinds.standard,
    load: async () => (await import('./directory/ai_stand_in_list_page')).AIStandInListPage,
  },
  '/user_ai_stand_in': {
    kind: routeKinds.standard,
    load: async () => (await import('./own/user_ai_stand_in_page')).UserAIStandInPage,
  },
  '/ai_stand_in_chat': {
    kind: routeKinds.standard,
    load: async () => (await import('./chat/ai_stand_in_chat_page')).AIStandInChatPage,
  },
  '/ai_stand_in_chat_history': {
    kind: routeKinds.standard,
    load: async () => (await import('./chat/history_pages')).AIStandInChatHistoryPage,
  },
  '/user_ai_stand_in_chat_history': {
    kind: routeKinds.standard,
    load: async () => (await import('./chat/history_pages')).UserAIStandInChatHistoryPage,
  },
} satisfies Partial<RouteTable>
