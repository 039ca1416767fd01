import type { Chat } from '../../model/chat'
import type { ChatData } from '../../model/chat_data'
import type { Topic } from '../../model/topic'

/** Pushed messages have been stored. */
export class NewPushChatEvent {}

/** Messages were recalled. */
export class NewWithdrawChatEvent {
  constructor(readonly chatIds: string[]) {}
}

/** It is known which conversations are pinned, silenced or without nicknames. */
export class ChatSettingSynchronizedEvent {}

/** How new messages make themselves known has been read from the server. */
export class MessageSettingSynchronizedEvent {}

/** A voice topic began or ended, or others may listen to it. */
export class SessionTopicEvent {
  constructor(readonly topic: Topic) {}
}

export class NewSessionTopicChatsEvent {}

/** A row has changed; `chatId` is the id under which it is shown, the temporary one while it is being sent. */
export class ChatEvent {
  constructor(
    readonly chatId: string,
    readonly chatData: ChatData,
  ) {}
}

/** The server has told of a message that was sent from here, before or without its reply. */
export class MessageFoundEvent {
  constructor(readonly chat: Chat) {}
}

/** A voice can't be played any more, since the server has deleted its file. `chat` is its message, if it has one. */
export class ChatRemoveEvent {
  constructor(
    readonly chatId: string,
    readonly chat?: Chat,
  ) {}
}

/** The user has begun to hear a voice message. */
export class VoiceHeardEvent {
  constructor(readonly chat: Chat) {}
}

/** A player of the conversation was left. It has been from `first` on up to `next`, which it hasn't reached. */
export class ChatPlayerLeftEvent {
  constructor(
    readonly sessionId: string,
    readonly first: ChatData,
    readonly next: ChatData | undefined,
  ) {}
}

/** A conversation's history was cleared. */
export class DeleteAllChatsEvent {}

export class NewNotificationEvent {}
export class NewFriendRequestEvent {}
export class NewChatGroupRequestEvent {}
