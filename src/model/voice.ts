import type { AISpeaker } from './ai_speaker'
import type { Audio } from './audio'
import { AudioType } from './enum/enums'

/** What a request names a voice by. The keys that are left out go as empty. */
export interface VoiceFields {
  audioType: AudioType
  asrRequestId?: string
  ttsCloneRequestId?: string
  commonAudioId?: string
  modelId?: string
  modelType?: number
  speakerId?: string
}

/** A voice that the server has already, ready to go with a message, a comment, a post or a status. */
export interface Voice {
  /** To be spread into the request's body. */
  fields: VoiceFields
  audio: Audio
  /** Everybody who was picked after an "@", also those whose name was deleted again: see `mentionsIn`. */
  atUsers: Map<string, string>
}

/** What the user said. */
export const recordedVoice = (asrRequestId: string, audio: Audio): Voice => ({
  fields: { audioType: AudioType.Raw, asrRequestId },
  audio,
  atUsers: new Map(),
})

/** A text that an AI voice has spoken. */
export const spokenVoice = (ttsCloneRequestId: string, audio: Audio, atUsers: Voice['atUsers']): Voice => ({
  fields: { audioType: AudioType.AIClone, ttsCloneRequestId },
  audio,
  atUsers,
})

/** One of the phrases that an AI voice has ready. */
export const phraseVoice = ({ modelId, modelType, speakerId }: AISpeaker, phrase: Audio): Voice => ({
  fields: { audioType: AudioType.AICommon, commonAudioId: phrase.id, modelId, modelType, speakerId },
  audio: phrase,
  atUsers: new Map(),
})
