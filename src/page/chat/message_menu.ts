import { ChatCache } from '../../cache/conversations/chat_cache'
import type { ChatRow } from '../../cache/conversations/chat_rows'
import { eventBus } from '../../eventbus/event_bus'
import { NewWithdrawChatEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { Chat } from '../../model/chat'
import { ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { EditMenuType } from '../../model/enum/edit_menu_type'
import type { Session } from '../../model/session'
import { appNavigator } from '../../navigation/navigator'
import { HttpApi } from '../../net/http_api'
import { copyText } from '../../utils/clipboard'
import { showErrorSnackBar } from '../../utils/message'
import { chatKindOf } from '../../widget/chat/chat_kinds'
import type { ChatPageState } from './chat_page_state'

const { Copy, Multiple, Collection, Delete, Withdraw } = EditMenuType

/** What a message offers when it is held, in order. With nothing, no menu opens. */
export function menuOf({ chat, state }: ChatRow): EditMenuType[] {
  const { hasMenu, isTextChatType, isValidChatType } = chatKindOf(chat)
  if (!hasMenu) return []
  if (chat.chatType === ChatType.System) return [Multiple]
  const isOnServer = state === ChatDataState.Sent && !chat.isExpired
  const isSettled = state === ChatDataState.Sent || state === ChatDataState.Failed
  const offers: [EditMenuType, boolean][] = [
    [Copy, isTextChatType],
    [Multiple, isSettled],
    [Collection, isOnServer && isValidChatType],
    [Delete, isSettled],
    [Withdraw, isOnServer && chat.isSender && chat.chatType !== ChatType.Withdraw],
  ]
  return offers.filter(([, isOffered]) => isOffered).map(([action]) => action)
}

/** Does what was chosen in the menu. Collecting is done by the menu itself. */
export async function actOn(screen: ChatPageState, { chat }: ChatRow, action: EditMenuType) {
  switch (action) {
    case Copy:
      return copyText(chat.content)
    case Multiple:
      return screen.selection.begin()
    case Delete:
      return screen.deleteChats([chat.id])
    case Withdraw:
      return withdrawChat(screen.session, chat)
  }
}

async function withdrawChat({ sessionId, sessionType }: Session, chat: Chat) {
  // Its time may have run out while the menu was open.
  if (chat.isExpired) return showErrorSnackBar('过期消息无法撤回')
  const isCurrent = account.watch()
  const reply = await appNavigator.showBusy(HttpApi.withdrawChat({ chatId: chat.id, sessionId, sessionType }))
  if (!isCurrent()) return
  if (reply.code !== 0) return showErrorSnackBar(reply.msg)
  await ChatCache.withdrawChats([chat.id])
  eventBus.fire(new NewWithdrawChatEvent([chat.id]))
}
