import { page } from '../../../../navigation/page_state'
import { formatSize } from '../../../../utils/files'
import { ChatGroupHeaders } from '../../../../widget/avatars/chat_group_headers'
import { Header } from '../../../../widget/avatars/header'
import { Glyph } from '../../../../widget/icons/glyph'
import { VirtualRows } from '../../../../widget/lists/virtual_lists'
import { Spinner } from '../../../../widget/waiting/spinner'
import { RemarkText } from '../../../../widget/text/remark_text'
import { TipText } from '../../../../widget/tip_text'
import { SettingFrame } from '../setting_frame'
import { type CacheEntry, CleanCachePageState } from './clean_cache_page_state'
import styles from './cleaner.module.css'
import { Check, CleanerBar } from './cleaner_parts'

const entryHeight = 66
const avatarSize = 45

interface CacheSectionProps {
  title: string
  explanation: string
  size: number
  isChecked: boolean
  onTap: () => void
}

const CacheSection = ({ title, explanation, size, ...check }: CacheSectionProps) => (
  <>
    <TipText text={title} />
    <Check class={styles.cache} {...check}>
      <span class={styles.texts}>
        {formatSize(size)}
        <small>{explanation}</small>
      </span>
    </Check>
  </>
)

function EntryRow({ state, entry }: { state: CleanCachePageState; entry: CacheEntry }) {
  const { chatUser, chatGroup } = entry
  return (
    <div class={styles.entry}>
      <Check class={styles.conversation} isChecked={entry.isSelected} onTap={() => state.toggleEntry(entry)}>
        {chatGroup ? (
          <ChatGroupHeaders members={chatGroup.headerMembers} size={avatarSize} />
        ) : (
          <Header avatar={chatUser?.avatarThumbnail ?? ''} size={avatarSize} />
        )}
        <span class={styles.texts}>
          <RemarkText user={chatUser} chatGroup={chatGroup} />
          <small>{formatSize(entry.cacheSize)}</small>
        </span>
      </Check>
      <button
        class={styles.open}
        aria-label={`查看${(chatGroup ?? chatUser)?.displayName ?? ''}的缓存`}
        onClick={() => state.openEntry(entry)}
      >
        <Glyph name="chevronRight" size={24} color="var(--ink-half)" />
      </button>
    </div>
  )
}

export const CleanCachePage = page(CleanCachePageState, ({ state }) => (
  <SettingFrame state={state} title="清理缓存" look="grey" bottom={<CleanerBar state={state} />}>
    {state.isLoading ? (
      <div class={styles.nothing}>
        <Spinner size={20} color="var(--ink-half)" track="var(--line)" />
      </div>
    ) : (
      <>
        <CacheSection
          title="运行缓存"
          explanation="运行缓存是「zelmar」在使用期间产生的临时数据，清理运行缓存不会影响「zelmar」的正常使用。"
          size={state.runningCacheSize}
          isChecked={state.isRunningCacheSelected}
          onTap={() => state.toggleRunningCache()}
        />
        <CacheSection
          title="聊天缓存"
          explanation="聊天缓存是「zelmar」用户在聊天过程中缓存的语音、视频、图片等数据。"
          size={state.totalChatCacheSize}
          isChecked={state.isChatCacheSelected}
          onTap={() => state.toggleChatCache()}
        />
        <VirtualRows items={state.entries} keyOf={entry => entry.table} rowHeight={entryHeight}>
          {entry => <EntryRow state={state} entry={entry} />}
        </VirtualRows>
      </>
    )}
  </SettingFrame>
))
