import { AISpeakerSampleType, AISpeakerType, OSSPutType } from '../../model/enum/enums'
import type { Language } from '../../model/enum/named_enums'
import { flag, indexOf, integer, text, type Field } from '../../model/json'
import { FailureCode } from '../response/failure_code'
import { UrlResponse } from '../response/shared_responses'
import {
  AISpeakerResponse,
  AISpeakerSamplesResponse,
  AISpeakersResponse,
  AsrResponse,
  GetHeadAISpeakersResponse,
  GetWaitingAudiosAISpeakerResponse,
  InUseSpeakerResponse,
  TrySpeakerAudioResponse,
  TtsCloneResponse,
  UseSpeakerResponse,
} from '../response/speaker_responses'
import { chosenSpeaker, id, naming, speaker } from './body_fields'
import { ask, change, make, removal } from './endpoint'

const page = integer()
const language = text() as Field<Language>

export const getHeadSpeakers = ask('/speaker/get_head_spks', {}, GetHeadAISpeakersResponse)
export const getOfficialSpeakers = ask('/speaker/get_official_spks', { page, size: 30 }, AISpeakersResponse)
export const getUserSpeakers = ask('/speaker/get_user_spks', { page, size: 28 }, AISpeakersResponse)
export const getSpeakers = ask(
  '/speaker/get_spks',
  { size: 10, page, modelType: AISpeakerType.Speed as AISpeakerType },
  AISpeakersResponse,
)
export const getLatestSpeakers = ask('/speaker/get_latest_spks', {}, AISpeakersResponse)
export const getSpeaker = ask('/speaker/get_spk', speaker, AISpeakerResponse)
export const getSpeakerSamples = ask(
  '/speaker/get_spk_samples',
  { page, size: 10, sampleType: indexOf(AISpeakerSampleType) },
  AISpeakerSamplesResponse,
)
export const speakerShareUrl = ask('/speaker/spk_share_url', speaker, UrlResponse)

export const inUseSpeaker = ask('/speaker/in_use_spk', {}, InUseSpeakerResponse)
const { modelType, modelId, speakerId } = chosenSpeaker
const speakerToUse = { modelType, modelId, speakerId }
/** Wakes a voice for use, which takes a while. */
export const useSpeaker = change('/speaker/use_spk', speakerToUse, UseSpeakerResponse, 'speaker in use')
export const switchSpeaker = change('/speaker/switch_spk', speakerToUse, undefined, 'speaker in use')

export const updateSpeakerAvatar = change(
  '/speaker/update_spk_avatar',
  { avatar: text(), requestId: text(), ...speaker },
  AISpeakerResponse,
)
export const editSpeakerName = change(
  '/speaker/edit_spk_name',
  { ...speaker, name: text() },
  AISpeakerResponse,
)
export const setSpeakerIsPublic = change(
  '/speaker/set_spk_is_public',
  { modelId: id(), speakerId: id(), isPublic: flag() },
  AISpeakerResponse,
)
export const deleteSpeaker = removal('/speaker/delete_spk', speaker, FailureCode.SpeakerRemoved)

// Training a voice of one's own from recorded clips.
/** The new voice comes by push. */
export const createSpeaker = make('/speaker/create_spk', {})
export const getWaitingAudiosSpeaker = ask(
  '/speaker/get_waiting_audios_spk',
  speaker,
  GetWaitingAudiosAISpeakerResponse,
)
export const updateSpeakerTrainTextsLanguage = change(
  '/speaker/update_spk_train_texts_lan',
  { ...speaker, language },
  AISpeakerResponse,
)
export const addSpeakerTrainTexts = make('/speaker/add_spk_train_texts', speaker, AISpeakerResponse)
/** Attaches a recorded clip to the text that was read. */
export const editSpeakerResAudio = change(
  '/speaker/edit_spk_res_audio',
  { ...speaker, text: naming(text()), asrRequestId: text() },
  AISpeakerResponse,
)
/** Corrects what was recognised in the clip of `text`. */
export const editSpeakerResAudioContent = change(
  '/speaker/edit_spk_res_audio_content',
  { ...speaker, text: naming(text()), editContent: text() },
  AISpeakerResponse,
)
export const startSpeakerTrain = make('/speaker/start_spk_train', speaker)
export const startGenSpeaker = make('/speaker/start_gen_spk', speaker)
export const restartGenSpeaker = make('/speaker/restart_gen_spk', speaker)
export const trySpeakerAudio = make('/speaker/try_spk_audio', speaker, TrySpeakerAudioResponse)

/** Speaks a text in an AI voice; `ttsSpeed` does for voices of `AISpeakerType.Speed`. */
export const ttsClone = change('/voice/tts_clone', { text: naming(text()), ...speaker }, TtsCloneResponse)
export const ttsSpeed = change(
  '/voice/tts_speed',
  { text: naming(text()), speakerId: id() },
  TtsCloneResponse,
)
/** Recognises the speech of an uploaded recording. */
export const asr = change(
  '/voice/asr',
  {
    ossPutType: indexOf(OSSPutType),
    requestId: text(),
    audioPath: id(),
    language,
  },
  AsrResponse,
)
