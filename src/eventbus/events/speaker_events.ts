import type { AISpeaker } from '../../model/ai_speaker'
import type {
  AISpeakerResult,
  AITtsCloneResult,
  AsrResult,
  TtsCloneResult,
  UseSpeakerInitResult,
} from '../../model/job_result'

export class TtsCloneResultEvent {
  constructor(readonly result: TtsCloneResult) {}
}

export class AITtsCloneResultEvent {
  constructor(readonly result: AITtsCloneResult) {}
}

export class AsrResultEvent {
  constructor(readonly result: AsrResult) {}
}

export class UseSpeakerInitResultEvent {
  constructor(readonly result: UseSpeakerInitResult) {}
}

export class UseSpeakerSwitchResultEvent {}

export class AISpeakerResultEvent {
  constructor(readonly result: AISpeakerResult) {}
}

/** A trained voice can be used. */
export class AISpeakerAvailableResultEvent {}

/** The voice in use is another one now. */
export class ChangeSpeakerEvent {
  constructor(readonly speaker: AISpeaker) {}
}

export class NewAISpeakerEvent {}
export class EditAISpeakerEvent {}

export class UpdateAISpeakerEvent {
  constructor(readonly speaker: AISpeaker) {}
}

export class AISpeakerSelectorDataRefreshEvent {}

/** Waking a voice took too long: nobody waits for its speech any more. */
export class StopAISpeakerTTSCloneEvent {}

export class OnSelectLocalAudioEvent {
  constructor(readonly audioPath: string) {}
}
