import type { ChatData } from '../../model/chat_data'

/** Cached files were deleted. */
export class CleanCacheEvent {}

/** The files of these messages, by message id, were deleted. */
export class CleanChatsCacheEvent {
  constructor(
    readonly chats: Map<string, ChatData>,
    /** The bytes that this freed. */
    readonly size: number,
  ) {}
}
