import type { Chat } from './chat'
import type { ChatGroup } from './chat_group'
import { chatTraitsOf } from './enum/chat_type'
import { SessionType } from './enum/enums'

/** How far a message of this device has got; stored as its index. */
export enum ChatDataState {
  Sent,
  Sending,
  Failed,
  /** A comment that the server has taken and the post's list doesn't hold yet; never stored. */
  TempSent,
}

export enum ChatDataType {
  Message,
  Tips,
}

export enum ChatTipsType {
  LastReadPosition,
  NewDataPosition,
  Time,
}

export interface ChatTips {
  type?: ChatTipsType
  content?: string
  /** In place of a text: a point in time, in seconds. */
  time?: number
}

const noTips: ChatTips = Object.freeze({})

/** A row of a message list: a message with its state on this device, or a line between messages. */
export class ChatData {
  /** Counts a conversation's messages as they are stored, and stays when a temporary id gives way. 0 when not stored. */
  rowId = 0
  /** In percent, while a video or picture is being sent. */
  videoProcessProgress = 0
  videoUploadProgress = 0
  imageUploadProgress = 0

  private constructor(
    public type: ChatDataType,
    /** A line between messages has none. */
    public chat: Chat | undefined,
    public state: ChatDataState,
    /** Whether a voice has been played on this device. */
    public isPlayed: boolean,
    public tipsData: ChatTips,
  ) {}

  static message(chat: Chat, state = ChatDataState.Sent, isPlayed = true): ChatData & { chat: Chat } {
    const row = new ChatData(ChatDataType.Message, chat, state, isPlayed, noTips)
    return row as ChatData & { chat: Chat }
  }

  static tips(type: ChatTipsType, content: string): ChatData {
    return new ChatData(ChatDataType.Tips, undefined, ChatDataState.Sent, true, { type, content })
  }

  static time(time: number): ChatData {
    const tips = { type: ChatTipsType.Time, time }
    return new ChatData(ChatDataType.Tips, undefined, ChatDataState.Sent, true, tips)
  }

  static toMediaChatDataList(chats: Chat[]): ChatData[] {
    return chats.map(chat => ChatData.message(chat))
  }

  /**
   * Who wrote the message, before its preview in the conversation list. `group` is the stored group of the
   * conversation.
   */
  chatContentPrefix(group: ChatGroup | undefined): string {
    const { chat } = this
    if (!chat || !group || chat.sessionType !== SessionType.Group) return ''
    if (!chatTraitsOf(chat).isMessage) return ''
    return `${group.nicknames.get(chat.sender?.id ?? '') || (chat.sender?.displayName ?? '')}:`
  }
}
