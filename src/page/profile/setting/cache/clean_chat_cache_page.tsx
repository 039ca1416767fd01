import { useRef, useState } from 'preact/hooks'
import type { ChatRow } from '../../../../cache/conversations/chat_rows'
import type { Chat } from '../../../../model/chat'
import { appNavigator } from '../../../../navigation/navigator'
import { page } from '../../../../navigation/page_state'
import { formatChatTimeStamp } from '../../../../utils/time_labels'
import { ChatTile } from '../../../../widget/chat/chat_tile'
import { SearchAudioChatItem } from '../../../../widget/chat/search_audio_chat_item'
import { useNearEnd } from '../../../../widget/lists/use_near_end'
import { VirtualGrid } from '../../../../widget/lists/virtual_lists'
import { SettingFrame } from '../setting_frame'
import { cacheTabs, CleanChatCachePageState, voiceTab } from './clean_chat_cache_page_state'
import styles from './cleaner.module.css'
import { Check, CleanerBar } from './cleaner_parts'

/** A voice's row is as tall as its transcript, so they are drawn in portions as the user scrolls. */
const voicePortion = 20

interface Props {
  state: CleanChatCachePageState
}

function openViewer({ image, video }: Chat) {
  if (video) void appNavigator.push('/videoDetail', { vid: `${video.id}SearchVideoChat`, video })
  else if (image) {
    const { largePath, thumbnailPath } = image
    void appNavigator.push('/imageDetail', { largePath, thumbnailPath, isLocal: false })
  }
}

const Tabs = ({ state }: Props) => (
  <div class={styles.tabs} role="tablist">
    {cacheTabs.map(tab => (
      <button key={tab.label} role="tab" aria-selected={tab === state.tab} onClick={() => state.showTab(tab)}>
        {tab.label}
      </button>
    ))}
  </div>
)

function Messages({ state }: Props) {
  const { tab, selection } = state
  const rows = state.chatsByType(tab)
  const scroller = useRef<HTMLDivElement>(null)
  const [voiceCount, setVoiceCount] = useState(voicePortion)
  useNearEnd(
    scroller,
    () => tab === voiceTab && voiceCount < rows.length && setVoiceCount(voiceCount + voicePortion),
  )

  const nameOf = ({ chat }: ChatRow) => `${tab.label}，${formatChatTimeStamp(chat.createdAt)}`
  const mark = (row: ChatRow, className: string | undefined) => (
    <Check
      class={className}
      label={nameOf(row)}
      isChecked={selection.has(row.chat.id)}
      onTap={() => state.updateSelectedData(row)}
    />
  )
  const voice = (row: ChatRow) => (
    <div key={row.chat.id} class={styles.voice}>
      {mark(row, styles.voiceMark)}
      <SearchAudioChatItem chatData={row} />
    </div>
  )
  const tile = (row: ChatRow) => (
    <div class={styles.tile}>
      <button class={styles.picture} aria-label={nameOf(row)} onClick={() => openViewer(row.chat)}>
        <ChatTile chat={row.chat} />
      </button>
      {mark(row, styles.tileMark)}
    </div>
  )
  return (
    <div ref={scroller} class={styles.messages} role="tabpanel" aria-label={tab.label}>
      {rows.length === 0 ? (
        <p class={styles.nothing}>{tab.emptyText}</p>
      ) : tab === voiceTab ? (
        rows.slice(0, voiceCount).map(voice)
      ) : (
        <VirtualGrid items={rows} keyOf={({ chat }) => chat.id} columns={4} gap={2}>
          {tile}
        </VirtualGrid>
      )}
    </div>
  )
}

/** The cached voices, videos and pictures of one conversation. */
export const CleanChatCachePage = page(CleanChatCachePageState, ({ state }) => (
  <SettingFrame
    state={state}
    title={state.title}
    look="white"
    top={<Tabs state={state} />}
    bottom={<CleanerBar state={state} />}
  >
    {/* Each tab begins at its top. */}
    <Messages key={state.tab.label} state={state} />
  </SettingFrame>
))
