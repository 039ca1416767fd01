import { type RouteTable, overlay, standard } from '../../navigation/route_table'

export const standInRoutes = {
  '/ai_stand_in_settings': standard(() => import('./answers/answer_pages'), 'AIStandInSettingPage'),
  '/ai_stand_in_single_settings': overlay(
    () => import('./answers/answer_pages'),
    'AIStandInSettingSinglePage',
  ),
  '/ai_stand_in_speaker_selector': standard(
    () => import('./own/speaker_selector'),
    'AIStandInSpeakerSelector',
  ),
  '/editAIStandInSettingName': overlay(() => import('./own/text_editors'), 'EditAIStandInSettingNamePage'),
  '/editAIStandInSettingDesc': overlay(() => import('./own/text_editors'), 'EditAIStandInSettingDescPage'),
  '/editAIStandInSettingAudioDesc': overlay(
    () => import('./own/text_editors'),
    'EditAIStandInSettingAudioDescPage',
  ),
  '/ai_stand_in_setting_images': overlay(() => import('./own/images_page'), 'AIStandInSettingImagesPage'),
  '/ai_stand_in_list': standard(() => import('./directory/ai_stand_in_list_page'), 'AIStandInListPage'),
  '/user_ai_stand_in': standard(() => import('./own/user_ai_stand_in_page'), 'UserAIStandInPage'),
  '/ai_stand_in_chat': standard(() => import('./chat/ai_stand_in_chat_page'), 'AIStandInChatPage'),
  '/ai_stand_in_chat_history': standard(() => import('./chat/history_pages'), 'AIStandInChatHistoryPage'),
  '/user_ai_stand_in_chat_history': standard(
    () => import('./chat/history_pages'),
    'UserAIStandInChatHistoryPage',
  ),
} satisfies Partial<RouteTable>
