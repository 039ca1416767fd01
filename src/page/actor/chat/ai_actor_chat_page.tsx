import { useState } from 'preact/hooks'
import { page } from '../../../navigation/page_state'
import { DirectoryInfo } from '../../../utils/directory_info'
import { ActionPill } from '../../../widget/chat/action_pill'
import { EndList } from '../../../widget/chat/end_list'
import { writeText } from '../../../widget/chat/text_sender'
import { IconType } from '../../../widget/icons/icon_type'
import { HollowRows } from '../../../widget/lists/hollow_rows'
import styles from './ai_actor_chat_page.module.css'
import { AIActorChatPageState } from './ai_actor_chat_page_state'
import { ChatHeader } from './chat_header'
import { ChatRow, Waiting } from './chat_rows'

export const AIActorChatPage = page(AIActorChatPageState, ({ state }) => {
  const { list, history, sender } = state
  const [rows] = useState(() => new HollowRows())
  return (
    <main class={styles.page}>
      <ChatHeader state={state} />
      <EndList
        handle={state.scroller}
        label="对话"
        class={styles.rows}
        onTop={() => void history.loadPreviousList()}
      >
        <div class={styles.loadingRow}>{!history.noMorePrevious && <Waiting />}</div>
        {Array.from(list.runs, ([number, chats]) => {
          // New messages come here. It is always drawn, and a screen reader reads it aloud as it grows.
          const isLast = chats.at(-1) === list.chats.at(-1)
          return (
            <div key={number} ref={isLast ? null : rows.watch} aria-live={isLast ? undefined : 'off'}>
              {chats.map(chat => (
                <ChatRow
                  key={list.keyOf(chat)}
                  list={list}
                  chat={chat}
                  isOnItsWay={sender.isSending && chat === list.chats.at(-1)}
                />
              ))}
            </div>
          )
        })}
      </EndList>
      <div class={styles.input} inert={sender.isSending}>
        <ActionPill
          left={{ icon: IconType.Image, label: '发送图片', onTap: () => void state.selectPhoto() }}
          right={{ icon: IconType.Text, label: '输入文字', onTap: () => void write(state) }}
          path={`${DirectoryInfo.normalChatPath}/pcm`}
          onVoice={voice => void sender.addAIAudioChat(voice)}
          onRecording={isRecording => isRecording && state.jumpToMessageListBottom()}
        />
      </div>
    </main>
  )
})

const write = ({ draft, sender }: AIActorChatPageState) =>
  writeText({ draft, showEmotionSelector: false }, text => sender.addTextChat(text))
