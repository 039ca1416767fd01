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
  '/ai_speaker_detail': {
    kind: routeKinds.standard,
    load: async () => (await import('./detail/ai_speaker_detail_page')).AISpeakerDetailPage,
  },
  '/ai_speaker_samples': {
    kind: routeKinds.standard,
    load: async () => (await import('./ai_speaker_samples_page')).AISpeakerSamplesPage,
  },
  '/aiSpeakerShare': {
    kind: routeKinds.standard,
    load: async () => (await import('./ai_speaker_share_page')).AISpeakerSharePage,
  },
  '/editAISpeakerName': {
    kind: routeKinds.standard,
    load: async () => (await import('./detail/speaker_editors')).EditAISpeakerNamePage,
  },
  '/editAISpeakerPermission': {
    kind: routeKinds.sheet,
    load: async () => (await import('./detail/speaker_editors')).EditAISpeakerPermissionPage,
  },
  '/upload_ai_speaker_audio': {
    kind: routeKinds.standard,
    load: async () => (await import('./training/single_clip_page')).UploadAISpeakerAudioPage,
  },
  '/upload_ai_speaker_audios': {
    kind: routeKinds.standard,
    load: async () => (await import('./training/multi_clip_page')).UploadAISpeakerAudiosPage,
  },
  '/androidLocalAudioList': {
    kind: routeKinds.standard,
    load: async () => (await import('./import/local_audio_list_page')).AndroidLocalAudioListPage,
  },
  '/processAudioList': {
    kind: routeKinds.dialog,
    load: async () => (await import('./import/process_audio_page')).ProcessAudioPage,
  },
} satisfies Partial<RouteTable>
