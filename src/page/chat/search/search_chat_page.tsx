import { SessionType } from '../../../model/enum/enums'
import type { Session } from '../../../model/session'
import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { FoundChats } from '../../../widget/chat/search_chat_item'
import { SearchField } from '../../../widget/people/search_views'
import styles from './search.module.css'
import { ChatSearchFrame, ResultsEnd } from './search_frame'
import { SearchChatPageState } from './search_states'

const byMember = ['群成员', '/selectChatGroupMembers'] as const
const byKind = [
  ['语音', '/searchAudioChat'],
  ['视频', '/searchVideoChat'],
  ['图片', '/searchImageChat'],
] as const

function Shortcuts({ session }: { session: Session }) {
  const shortcuts = session.sessionType === SessionType.Group ? [byMember, ...byKind] : byKind
  return (
    <section class={styles.shortcuts}>
      <h2>按分类查找</h2>
      <div>
        {shortcuts.map(([label, route]) => (
          <button key={route} onClick={() => void appNavigator.push(route, { session })}>
            {label}
          </button>
        ))}
      </div>
    </section>
  )
}

export const SearchChatPage = page(SearchChatPageState, ({ state }) => {
  const { session } = state.args
  return (
    <ChatSearchFrame state={state} title="查找聊天记录">
      <div class={styles.fieldRow}>
        <SearchField search={state} takesFocus />
      </div>
      {state.text ? (
        <>
          <FoundChats session={session} chats={state.results.items} />
          <ResultsEnd results={state.results} emptyText="无结果" />
        </>
      ) : (
        <Shortcuts session={session} />
      )}
    </ChatSearchFrame>
  )
})
