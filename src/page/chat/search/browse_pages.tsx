import { useMemo } from 'preact/hooks'
import type { ChatRow } from '../../../cache/conversations/chat_rows'
import type { Session } from '../../../model/session'
import { appNavigator } from '../../../navigation/navigator'
import { page } from '../../../navigation/page_state'
import { formatChatTimeStamp } from '../../../utils/time_labels'
import { ChatTile } from '../../../widget/chat/chat_tile'
import { SearchAudioChatItem } from '../../../widget/chat/search_audio_chat_item'
import { FoundChats } from '../../../widget/chat/search_chat_item'
import { VirtualGrid } from '../../../widget/lists/virtual_lists'
import { PeoplePicker } from '../../../widget/people/people_picker'
import { LocateToChatRecord } from './locate_to_chat_record'
import styles from './search.module.css'
import { ChatSearchFrame, ResultsEnd } from './search_frame'
import {
  type BrowseState,
  SearchAudioChatPageState,
  SearchChatByUserState,
  SearchImageChatPageState,
  SearchVideoChatPageState,
  SelectChatGroupMembersPageState,
} from './search_states'

function openViewer(session: Session, chatData: ChatRow) {
  const { image, video } = chatData.chat
  // The button stands in the viewer, which is on top when it is tapped.
  const locate = () =>
    void appNavigator.pushReplacement(appNavigator.top!.state, '/chatHistory', { session, chatData })
  const bottomWidget = <LocateToChatRecord onTap={locate} />
  if (video)
    void appNavigator.push('/videoDetail', { vid: `${video.id}SearchVideoChat`, video, bottomWidget })
  else if (image) {
    const { largePath, thumbnailPath } = image
    void appNavigator.push('/imageDetail', { largePath, thumbnailPath, bottomWidget, isLocal: false })
  }
}

const Grid = ({ state, title }: { state: BrowseState; title: string }) => (
  <ChatSearchFrame state={state} title={title}>
    <VirtualGrid items={state.results.items} keyOf={({ chat }) => chat.id} columns={5} gap={2}>
      {chatData => (
        <button
          class={styles.whole}
          aria-label={`${title}，${formatChatTimeStamp(chatData.chat.createdAt)}`}
          onClick={() => openViewer(state.args.session, chatData)}
        >
          <ChatTile chat={chatData.chat} />
        </button>
      )}
    </VirtualGrid>
    <ResultsEnd results={state.results} />
  </ChatSearchFrame>
)

export const SearchImageChatPage = page(SearchImageChatPageState, ({ state }) => (
  <Grid state={state} title="图片" />
))
export const SearchVideoChatPage = page(SearchVideoChatPageState, ({ state }) => (
  <Grid state={state} title="视频" />
))

/** Drawn once: the next page draws none of the earlier rows again. */
const VoiceRow = ({ state, chatData }: { state: SearchAudioChatPageState; chatData: ChatRow }) =>
  useMemo(
    () => (
      <div class={styles.voice}>
        <button class={styles.whole} aria-label="定位到聊天记录" onClick={() => state.locate(chatData)} />
        <SearchAudioChatItem chatData={chatData} />
      </div>
    ),
    [state, chatData],
  )

export const SearchAudioChatPage = page(SearchAudioChatPageState, ({ state }) => (
  <ChatSearchFrame state={state} title="语音">
    {state.results.items.map(chatData => (
      <VoiceRow key={chatData.chat.id} state={state} chatData={chatData} />
    ))}
    <ResultsEnd results={state.results} />
  </ChatSearchFrame>
))

export const SelectChatGroupMembersPage = page(SelectChatGroupMembersPageState, ({ state }) => (
  <PeoplePicker state={state} title="按群成员查找" look={{ avatarSize: 40, paddingInline: '32px 28px' }} />
))

export const SearchChatByUserPage = page(SearchChatByUserState, ({ state }) => (
  <ChatSearchFrame state={state} title="按群成员查找">
    <FoundChats session={state.args.session} chats={state.results.items} />
    <ResultsEnd results={state.results} />
  </ChatSearchFrame>
))
