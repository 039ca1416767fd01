import { useRef } from 'preact/hooks'
import { page } from '../../../navigation/page_state'
import { BackBar } from '../../../widget/back_arrow'
import { FoundChats } from '../../../widget/chat/search_chat_item'
import { useNearEnd } from '../../../widget/lists/use_near_end'
import frame from '../friend.module.css'
import { PartnerRow } from './found_rows'
import styles from './search.module.css'
import { KeyChatsPageState } from './search_states'

function Matches({ state }: { state: KeyChatsPageState }) {
  const { session, keyValue } = state.args
  const body = useRef<HTMLDivElement>(null)
  useNearEnd(body, state.chats.onNearEnd)
  return (
    <div ref={body} class={frame.body}>
      <PartnerRow
        chatUser={session.chatUser}
        chatGroup={session.chatGroup}
        hasChevron
        onTap={() => state.toChat()}
      />
      <p class={styles.keyLine}>
        包含<mark>{keyValue}</mark>的相关记录
      </p>
      <FoundChats session={session} chats={state.chats.items} />
    </div>
  )
}

export const KeyChatsPage = page(KeyChatsPageState, ({ state }) => (
  <main class={frame.greyPage}>
    <BackBar onBack={() => state.pop()} title="聊天记录" />
    <Matches state={state} />
  </main>
))
