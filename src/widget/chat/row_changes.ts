import { ChatCache } from '../../cache/chat_cache'
import type { ChatRow } from '../../cache/chat_rows'
import {
  AudioStateChangeEvent,
  ChatEvent,
  ChatRemoveEvent,
  NewWithdrawChatEvent,
  UpdateUserInfoEvent,
} from '../../eventbus/events'
import { ChatType } from '../../model/enum/chat_type'
import { nowInSeconds } from '../../model/time'
import { SimpleUser } from '../../model/user'
import type { AnyPageState } from '../../navigation/page_state'
import { voicePlayId } from './chat_kinds'
import type { TimelineRows } from './timeline_rows'

/** Keeps loaded messages in step with what happens to them, for as long as `screen` lives. */
export function followRowChanges(screen: AnyPageState, sessionId: string, rows: TimelineRows) {
  screen.listen(ChatEvent, ({ chatId, chatData }) => rows.replace(chatId, chatData as ChatRow))

  screen.listen(NewWithdrawChatEvent, ({ chatIds }) => {
    for (const row of chatIds.flatMap(id => rows.find(id) ?? [])) {
      row.chat.chatType = ChatType.Withdraw
      screen.redraw()
    }
  })

  screen.listen(ChatRemoveEvent, ({ chatId }) => {
    const row = rows.find(chatId)
    if (!row) return
    row.chat.deletedAt = nowInSeconds()
    void ChatCache.deleteChat(sessionId, chatId, row.chat.deletedAt)
    screen.redraw()
  })

  screen.listen(AudioStateChangeEvent, ({ audioId }) => {
    const row = rows.messages.find(({ chat }) => chat.audio && voicePlayId(chat.id) === audioId)
    if (!row) return
    row.isPlayed = true
    void ChatCache.updateChatPlayed(sessionId, row.chat.id)
    screen.redraw()
  })

  screen.listen(UpdateUserInfoEvent, ({ user }) => {
    const sender = SimpleUser.fromUser(user)
    for (const row of rows.messages.filter(({ chat }) => chat.sender?.id === user.id)) {
      row.chat.sender = sender
      screen.redraw()
    }
  })
}
