import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const standInRoutes = {
  '/ai_stand_in_settings': { kind: routeKinds.standard },
  '/ai_stand_in_single_settings': { kind: routeKinds.overlay },
  '/ai_stand_in_speaker_selector': { kind: routeKinds.standard },
  '/editAIStandInSettingName': { kind: routeKinds.overlay },
  '/editAIStandInSettingDesc': { kind: routeKinds.overlay },
  '/editAIStandInSettingAudioDesc': { kind: routeKinds.overlay },
  '/ai_stand_in_setting_images': { kind: routeKinds.overlay },
  '/ai_stand_in_list': { kind: routeKinds.standard },
  '/user_ai_stand_in': { kind: routeKinds.standard },
  '/ai_stand_in_chat': { kind: routeKinds.standard },
  '/ai_stand_in_chat_history': { kind: routeKinds.standard },
  '/user_ai_stand_in_chat_history': { kind: routeKinds.standard },
} satisfies Partial<RouteTable>
