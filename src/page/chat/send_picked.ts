import type { ChatRow } from '../../cache/conversations/chat_rows'
import { SelectedPicturesEvent, SelectedVideoEvent } from '../../eventbus/events'
import { addImageChats, addVideoChat } from '../../manager/messages/send_chat'
import type { Session } from '../../model/session'
import { appNavigator } from '../../navigation/navigator'
import type { AnyPageState } from '../../navigation/page_state'
import { hearPick } from '../../navigation/picks'

/** Opens the photos; what is picked there goes to this screen's conversation, and to no other that is open. */
export function pickAndSend(
  screen: AnyPageState & { readonly session: Session },
  fromRouteName: '/chat' | '/chatPlayer',
  onStored: (row: ChatRow) => void,
) {
  hearPick(screen, SelectedPicturesEvent, ({ paths }) => void addImageChats(screen.session, paths, onStored))
  hearPick(screen, SelectedVideoEvent, ({ path }) => void addVideoChat(screen.session, path, onStored))
  void appNavigator.push('/photoSelector', { fromRouteName, sendText: '发送', maxSelectCount: 1 })
}
