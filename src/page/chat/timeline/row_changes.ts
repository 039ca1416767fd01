import type { ChatRow } from '../../../cache/conversations/chat_rows'
import { eventBus } from '../../../eventbus/event_bus'
import {
  AudioStateChangeEvent,
  ChatEvent,
  ChatRemoveEvent,
  NewWithdrawChatEvent,
  UpdateUserInfoEvent,
  VoiceHeardEvent,
} from '../../../eventbus/events'
import { ChatType } from '../../../model/enum/chat_type'
import { nowInSeconds } from '../../../model/time'
import { SimpleUser } from '../../../model/user'
import type { AnyPageState } from '../../../navigation/page_state'
import { voicePlayId } from '../../../widget/chat/chat_kinds'
import type { TimelineRows } from './timeline_rows'

/** Keeps loaded messages in step with what happens to them, for as long as `screen` lives. */
export function followRowChanges(screen: AnyPageState, rows: TimelineRows) {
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
    screen.redraw()
  })

  screen.listen(AudioStateChangeEvent, ({ audioId }) => {
    // In the card of a held message the same id goes on.
    const row = rows.messages.find(({ chat }) => chat.audio && audioId.startsWith(voicePlayId(chat.id)))
    if (row) eventBus.fire(new VoiceHeardEvent(row.chat))
  })

  screen.listen(VoiceHeardEvent, ({ chat }) => {
    const row = rows.find(chat.id)
    if (!row) return
    row.isPlayed = true
    screen.redraw()
  })

  hearSenders(screen, () => rows.messages)
}

/** Gives everybody's messages his new name and picture, for as long as `screen` lives. */
export function hearSenders(screen: AnyPageState, messages: () => readonly ChatRow[]) {
  screen.listen(UpdateUserInfoEvent, ({ user }) => {
    const sender = SimpleUser.fromUser(user)
    const his = messages().filter(({ chat }) => chat.sender?.id === user.id)
    for (const { chat } of his) chat.sender = sender
    if (his.length) screen.redraw()
  })
}
