import { account } from '../../model/account'
import type { AISpeaker } from '../../model/ai_speaker'
import type { Voice } from '../../model/voice'
import { type Confirmed, Draft } from '../text/draft'

/** A text for an AI voice to speak. It outlasts the dialog in which it is written, until its voice is confirmed. */
export class SpeechDraft extends Draft {
  /** By id, everybody who was picked after an "@". */
  atUsers = new Map<string, string>()
  /** The text as it stands, spoken, or a phrase. */
  voice: Voice | undefined
  /** Was in use when `voice` was made. */
  speaker: AISpeaker | undefined

  override clear() {
    super.clear()
    // The confirmed voice keeps the old ones.
    this.atUsers = new Map()
    this.voice = undefined
  }

  /** As `sendOrKeep`, for a voice, which can then be confirmed again. */
  sendVoiceOrKeep(voice: Voice, send: (voice: Voice) => Promise<boolean>): Promise<void> {
    return this.sendOrKeep(
      voice.audio.asrContent,
      () => send(voice),
      confirmed => this.#takeBackVoice(voice, confirmed),
    )
  }

  #takeBackVoice(voice: Voice, confirmed: Confirmed) {
    if (this.text) return
    this.takeBack(voice.audio.asrContent, confirmed)
    Object.assign(this, { atUsers: voice.atUsers, voice })
  }
}

const drafts = new Map<string, SpeechDraft>()

/**
 * What the signed-in user has written for somebody and nobody has taken yet. It outlasts the screen, and every other
 * one from which he can write there goes on in the same text.
 */
export function draftFor(
  kind: 'conversation' | 'post' | 'comment' | 'actor' | 'stand-in',
  id: string,
): SpeechDraft {
  const key = [account.loginUserId, kind, id].join()
  const draft = drafts.get(key) ?? new SpeechDraft()
  drafts.set(key, draft)
  return draft
}
