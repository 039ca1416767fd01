import { type RouteTable, dialog, sheet, standard } from '../../navigation/route_table'

export const speakerRoutes = {
  '/ai_speaker_list': standard(() => import('./list/ai_speaker_list_page'), 'AISpeakerListPage'),
  '/ai_user_speaker_list': standard(
    () => import('./list/ai_user_speaker_list_page'),
    'AIUserSpeakerListPage',
  ),
  '/ai_speaker_detail': standard(() => import('./detail/ai_speaker_detail_page'), 'AISpeakerDetailPage'),
  '/ai_speaker_samples': standard(() => import('./ai_speaker_samples_page'), 'AISpeakerSamplesPage'),
  '/aiSpeakerShare': standard(() => import('./ai_speaker_share_page'), 'AISpeakerSharePage'),
  '/editAISpeakerName': standard(() => import('./detail/speaker_editors'), 'EditAISpeakerNamePage'),
  '/editAISpeakerPermission': sheet(() => import('./detail/speaker_editors'), 'EditAISpeakerPermissionPage'),
  '/upload_ai_speaker_audio': standard(
    () => import('./training/single_clip_page'),
    'UploadAISpeakerAudioPage',
  ),
  '/upload_ai_speaker_audios': standard(
    () => import('./training/multi_clip_page'),
    'UploadAISpeakerAudiosPage',
  ),
  '/androidLocalAudioList': standard(
    () => import('./import/local_audio_list_page'),
    'AndroidLocalAudioListPage',
  ),
  '/processAudioList': dialog(() => import('./import/process_audio_page'), 'ProcessAudioPage'),
} satisfies Partial<RouteTable>
