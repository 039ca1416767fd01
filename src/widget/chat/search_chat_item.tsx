import type { ChatRow } from '../../cache/conversations/chat_rows'
import type { Session } from '../../model/session'
import { appNavigator } from '../../navigation/navigator'
import { Header } from '../avatars/header'
import { VirtualRows } from '../lists/virtual_lists'
import { EmojiText } from '../text/emoji_text'
import { RemarkText } from '../text/remark_text'
import { TimeLabel } from '../text/time_label'
import styles from './search_chat_item.module.css'

const rowHeight = 65

/** A found message in one line: who sent it, what it says, and when. */
const SearchChatItem = ({ chatData: { chat }, onTap }: { chatData: ChatRow; onTap: () => void }) => (
  <button class={styles.found} onClick={onTap}>
    <Header avatar={chat.sender?.avatarThumbnail ?? ''} size={40} />
    <span class={styles.texts}>
      <RemarkText user={chat.sender} />
      <span class={styles.preview}>
        <EmojiText text={chat.chatContent} />
      </span>
    </span>
    <time class={styles.time}>
      <TimeLabel at={chat.createdAt} />
    </time>
  </button>
)

/** Messages that were found in a conversation; a tap opens the conversation at that message. */
export const FoundChats = ({ session, chats }: { session: Session; chats: ChatRow[] }) => (
  <div class={styles.list}>
    <VirtualRows items={chats} keyOf={({ chat }) => chat.id} rowHeight={rowHeight}>
      {chatData => (
        <SearchChatItem
          chatData={chatData}
          onTap={() => void appNavigator.push('/chatHistory', { session, chatData })}
        />
      )}
    </VirtualRows>
  </div>
)
