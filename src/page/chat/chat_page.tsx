import type { ChatRow } from '../../cache/conversations/chat_rows'
import type { ChatData } from '../../model/chat_data'
import { MenuSourceType } from '../../model/enum/edit_menu_type'
import { page } from '../../navigation/page_state'
import { showChatItemDetail } from '../../widget/chat/chat_item_detail_dialog'
import { ChatBadges } from './chat_badges'
import { ChatBottomBar } from './chat_bottom_bar'
import styles from './chat_page.module.css'
import { ChatPageState } from './chat_page_state'
import { ChatTitleBar } from './chat_title_bar'
import { actOn, menuOf } from './message_menu'
import { ChatItem, isPlaying } from './timeline/chat_item'
import { chatItemHeight } from './timeline/chat_item_height'
import { ChatRefresh, ChatScroller } from './timeline/chat_scroller'
import { rowKey } from './timeline/timeline_rows'

/** In milliseconds. */
const heavyPulse = 30

export const ChatPage = page(ChatPageState, ({ state }) => {
  const { timeline, tips, session } = state
  return (
    <main class={styles.page}>
      <ChatTitleBar state={state} />
      <div class={styles.listArea}>
        <ChatScroller<ChatData>
          attach={list => (state.list = list)}
          label="聊天记录"
          rows={timeline.shown.rows}
          keyOf={rowKey}
          drawRow={row => drawRow(state, row)}
          heightOf={row => chatItemHeight(session, row)}
          isKept={row => isPlaying(row) && timeline.has(row)}
          header={
            <div class={styles.underBar}>
              <ChatRefresh isLoading={timeline.shown.isLoadingOlder} />
            </div>
          }
          onNearTop={() => void timeline.loadOlder()}
          onNearEnd={() => void timeline.loadNewer()}
          onScroll={() => tips.followView()}
          onUserScroll={() => tips.followUser()}
        />
        <ChatBadges tips={tips} />
      </div>
      <ChatBottomBar state={state} />
    </main>
  )
})

function drawRow(state: ChatPageState, row: ChatData) {
  const { session, selection, tips } = state
  return (
    <div class={styles.row} data-highlighted={tips.isHighlighted(row)}>
      <ChatItem
        session={session}
        chatData={row}
        isMultiple={selection.isMultiple}
        isSelected={selection.has(row)}
        onSelected={() => selection.toggle(row)}
        onLongPress={element => void showMenus(state, row as ChatRow, element)}
      />
    </div>
  )
}

async function showMenus(state: ChatPageState, chatData: ChatRow, element: HTMLElement) {
  if (state.selection.isMultiple || !state.isInFront) return
  navigator.vibrate?.(heavyPulse)
  const actions = menuOf(chatData)
  if (!actions.length) return
  const source = { menuSource: MenuSourceType.Chat, session: state.session, chatData } as const
  const action = await showChatItemDetail(source, actions, element)
  if (action !== undefined && state.mounted) await actOn(state, chatData, action)
}
