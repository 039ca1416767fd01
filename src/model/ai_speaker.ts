import { Audio, hasAudioPath } from './audio'
import { AISpeakerTrainJobState, toAISpeakerTrainJobState } from './enum/named_enums'
import {
  flag,
  integer,
  JsonRecord,
  listOf,
  map,
  onlyIf,
  optional,
  readOnly,
  record,
  required,
  text,
  unlessEmpty,
} from './json'
import type { JsonMap } from './json'
import { SimpleUser } from './user'

/** One scripted line of a voice's training material. */
export class AudioResource extends JsonRecord {
  num = 0
  text = ''
  audio: Audio | undefined = undefined

  static override fields = this.table<AudioResource>({
    num: integer(),
    text: text(),
    audio: onlyIf(hasAudioPath, optional(Audio)),
  })
}

/** A synthesised voice. Requests address it by `modelId`, `modelType` and `speakerId`. */
export class AISpeaker extends JsonRecord {
  id = ''
  user = new SimpleUser()
  modelId = ''
  /** The index of an `AISpeakerType`. */
  modelType = 0
  /** How many trials have been asked for. */
  tryCount = 0
  /** The trial clip belongs to the moment. */
  tryAudio: Audio | undefined = undefined
  avatarThumbnail = ''
  avatarMedium = ''
  avatarLarge = ''
  name = ''
  tags: string[] = []
  sampleAudio = new Audio()
  audioList: Audio[] = []
  audioResourceList: AudioResource[] = []
  supportLanguages: string[] = []
  /** The name of a `Language`. */
  language = 'ZH'
  /** The name of an `AISpeakerTrainJobState`. */
  state = 'UnKnow'
  isPublic = false
  createdAt = 0
  version = ''
  trainInfo: JsonMap = {}

  static override fields = this.table<AISpeaker>({
    id: text(),
    user: unlessEmpty(record(SimpleUser)),
    modelId: text(),
    modelType: integer(),
    tryCount: integer(),
    tryAudio: readOnly(onlyIf(hasAudioPath, optional(Audio))),
    avatarThumbnail: text(),
    avatarMedium: text(),
    avatarLarge: text(),
    name: text(),
    tags: listOf(text()),
    sampleAudio: onlyIf(hasAudioPath, record(Audio)),
    audioList: required(listOf(record(Audio))),
    audioResourceList: required(listOf(record(AudioResource))),
    supportLanguages: unlessEmpty(listOf(text())),
    language: text('ZH'),
    state: text('UnKnow'),
    isPublic: flag(),
    createdAt: integer(),
    version: text(),
    trainInfo: map(),
  })

  get speakerId(): string {
    return this.id
  }

  get trainState(): AISpeakerTrainJobState {
    return toAISpeakerTrainJobState(this.state)
  }

  /** It has been trained, and can speak. */
  get isAvailable(): boolean {
    return this.trainState === AISpeakerTrainJobState.Available
  }

  /** What it has ready to say, without its sample. */
  get phrases(): Audio[] {
    return this.audioList.filter(({ asrContent }) => asrContent !== this.sampleAudio.asrContent)
  }
}

/** An example of good or bad recording, for those who record clips of their own voice. */
export class AISpeakerSample extends JsonRecord {
  id = ''
  name = ''
  comment = ''
  audioSampleList: Audio[] = []
  audioResourceList: Audio[] = []
  /** The index of an `AISpeakerSampleType`. */
  sampleType = 0
  createdAt = 0

  static override fields = this.table<AISpeakerSample>({
    id: text(),
    name: text(),
    comment: text(),
    audioSampleList: required(listOf(record(Audio))),
    audioResourceList: required(listOf(record(Audio))),
    sampleType: integer(),
    createdAt: integer(),
  })
}
