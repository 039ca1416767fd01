import type { AISpeaker } from '../../model/ai_speaker'
import type { Voice } from '../../model/voice'
import { Draft } from '../text/draft'

/** A text for an AI voice to speak. It outlasts the dialog in which it is written, until its voice is confirmed. */
export class SpeechDraft extends Draft {
  /** By id, everybody who was picked after an "@". */
  atUsers = new Map<string, string>()
  /** The text as it stands, spoken, or a phrase. */
  voice: Voice | undefined
  /** Was in use when `voice` was made. */
  speaker: AISpeaker | undefined

  clear() {
    this.set('')
    // The confirmed voice keeps the old ones.
    this.atUsers = new Map()
    this.voice = undefined
  }

  /** A confirmed voice couldn't be sent: its text is there again, unless another has been begun since. */
  takeBack(voice: Voice) {
    if (this.text) return
    this.set(voice.audio.asrContent)
    Object.assign(this, { atUsers: voice.atUsers, voice })
  }
}
