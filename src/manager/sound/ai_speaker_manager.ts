import type { AISpeaker } from '../../model/ai_speaker'

/** AI voices that were loaded before, so that a screen shows them before its own request is answered. */
export const AISpeakerManager = {
  speakers: new Map<string, AISpeaker>(),

  setSpeaker(speaker: AISpeaker) {
    AISpeakerManager.speakers.set(speaker.speakerId, speaker)
  },
}
