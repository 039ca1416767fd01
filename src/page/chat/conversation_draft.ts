import type { Session } from '../../model/session'
import { SpeechDraft } from '../../widget/chat/speech_draft'

const drafts = new WeakMap<Session, SpeechDraft>()

/** What has been written in an open conversation and not been sent. Its players write on in the same text. */
export function draftOf(session: Session): SpeechDraft {
  const draft = drafts.get(session) ?? new SpeechDraft()
  drafts.set(session, draft)
  return draft
}

export const dropDraft = (session: Session) => drafts.delete(session)
