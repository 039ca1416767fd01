import { eventBus } from '../../eventbus/event_bus'
import { MessageFoundEvent } from '../../eventbus/events'
import type { Session } from '../../model/session'
import type { Voice } from '../../model/voice'
import { draftFor } from '../../widget/chat/speech_draft'
import { writeVoice } from '../../widget/chat/tts_sender_dialog'

/** A conversation and its players write on in the same text. */
export const draftOf = ({ sessionId }: Pick<Session, 'sessionId'>) => draftFor('conversation', sessionId)

/** Lets the user write a voice, and sends it. An "@" offers the members of a group. */
export const writeVoiceTo = (session: Session, send: (voice: Voice) => Promise<boolean>) =>
  writeVoice({ draft: draftOf(session), chatGroup: session.chatGroup }, send)

eventBus.on(MessageFoundEvent, ({ chat }) =>
  draftOf(chat).arrived(chat.audio?.asrContent ?? chat.content, chat.createdAt),
)
