import { ChatCache } from '../../cache/conversations/chat_cache'
import { eventBus } from '../../eventbus/event_bus'
import { ChatRemoveEvent, VoiceHeardEvent } from '../../eventbus/events'
import { nowInSeconds } from '../../model/time'

// Stores what becomes of the voices of messages, on whatever screen that was noticed.
eventBus.on(VoiceHeardEvent, ({ chat }) => void ChatCache.updateChatPlayed(chat.getSessionId(), chat.id))
eventBus.on(ChatRemoveEvent, ({ chatId, chat }) => {
  const sessionId = chat?.getSessionId()
  if (sessionId) void ChatCache.deleteChat(sessionId, chatId, nowInSeconds())
})
