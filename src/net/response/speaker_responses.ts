import { AISpeaker, AISpeakerSample } from '../../model/ai_speaker'
import { integer, optional, required, text } from '../../model/json'
import { from, many, one, view } from './view'

export class AISpeakerResponse extends view({
  speaker: one(AISpeaker),
  /** For those who can do without it. */
  speakerIfAny: from('speaker', optional(AISpeaker)),
}) {}
export class AISpeakersResponse extends view({ speakers: many(AISpeaker) }) {}

/** Without a `speaker`, the user has no voice in use. */
export class InUseSpeakerResponse extends view({ speaker: optional(AISpeaker) }) {}

export class GetHeadAISpeakersResponse extends view({
  officialSpeakers: many(AISpeaker),
  userSpeakers: many(AISpeaker),
}) {}

export class AISpeakerSamplesResponse extends view({ speakerSamples: many(AISpeakerSample) }) {}

export class GetWaitingAudiosAISpeakerResponse extends view({
  speaker: one(AISpeaker),
  maxUploadAudioCount: required(integer()),
}) {}

// Each id below is that of a job, whose result is pushed.
export class UseSpeakerResponse extends view({ initRequestId: text() }) {}
export class TrySpeakerAudioResponse extends view({ tryJobId: text(), tryCount: integer() }) {}
export class TtsCloneResponse extends view({ ttsCloneRequestId: text() }) {}
export class AsrResponse extends view({ asrRequestId: text() }) {}
