import { routeKinds } from '../../navigation/route_kinds'
import type { RouteTable } from '../../navigation/route_table'

export const speakerRoutes = {
  '/ai_speaker_list': {
    kind: routeKinds.standard,
    load: async () => (await import('./list/ai_speaker_list_page')).AISpeakerListPage,
  },
  '/ai_user_speaker_list': {
    kind: routeKinds.standard,
    load: async () => (await import('./list/ai_user_speaker_list_page')).AIUserSpeakerListPage,
  },
  '/ai_speaker_detail': { kind: routeKinds.standard },
  '/ai_speaker_samples': { kind: routeKinds.standard },
  '/aiSpeakerShare': { kind: routeKinds.standard },
  '/editAISpeakerName': { kind: routeKinds.standard },
  '/editAISpeakerPermission': { kind: routeKinds.sheet },
  '/upload_ai_speaker_audio': { kind: routeKinds.standard },
  '/upload_ai_speaker_audios': { kind: routeKinds.standard },
  '/androidLocalAudioList': { kind: routeKinds.standard },
  '/processAudioList': { kind: routeKinds.dialog },
} satisfies Partial<RouteTable>
