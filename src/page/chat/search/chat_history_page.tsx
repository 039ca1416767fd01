import type { ChatData } from '../../../model/chat_data'
import { page } from '../../../navigation/page_state'
import { BackBar } from '../../../widget/back_arrow'
import { IconButton } from '../../../widget/bars'
import { RemarkText } from '../../../widget/text/remark_text'
import { ChatItem, isPlaying } from '../timeline/chat_item'
import { chatItemHeight } from '../timeline/chat_item_height'
import { ChatRefresh, ChatScroller } from '../timeline/chat_scroller'
import { rowKey } from '../timeline/timeline_rows'
import { ChatHistoryPageState } from './chat_history_page_state'
import styles from './search.module.css'

export const ChatHistoryPage = page(ChatHistoryPageState, ({ state }) => {
  const { timeline } = state
  const { session, chatData } = state.args
  return (
    <main class={styles.history}>
      <BackBar
        onBack={() => state.pop()}
        title={<RemarkText user={session.chatUser} chatGroup={session.chatGroup} />}
        actions={<IconButton onTap={() => state.pop()} />}
      />
      <ChatScroller<ChatData>
        attach={list => (state.list = list)}
        label="聊天记录"
        rows={timeline.rows}
        keyOf={rowKey}
        drawRow={row => <ChatItem session={session} chatData={row} />}
        heightOf={row => chatItemHeight(session, row)}
        opensAt={({ chat }) => chat?.id === chatData.chat?.id}
        isKept={isPlaying}
        header={<ChatRefresh isLoading={timeline.isLoadingOlder} />}
        footer={<div class={styles.historyEnd} />}
        onNearTop={() => void timeline.loadOlder()}
        onNearEnd={() => void timeline.loadNewer()}
      />
    </main>
  )
})
