import type { ChatSessionCache } from '../../../../cache/conversations/all_conversations'
import { ChatCache } from '../../../../cache/conversations/chat_cache'
import { CollectionCache } from '../../../../cache/posts/collection_cache'
import { knowsOthers } from '../../../../cache/conversations/unsent_files'
import { CleanChatsCacheEvent } from '../../../../eventbus/events'
import { account } from '../../../../model/account'
import { ObjectType } from '../../../../model/enum/enums'
import { User } from '../../../../model/user'
import { appNavigator } from '../../../../navigation/navigator'
import { state } from '../../../../navigation/page_state'
import { cachedMedia, DirectoryInfo, messageOrPostOf } from '../../../../utils/directory_info'
import { PreferenceData } from '../../../../utils/preferences'
import { CleanerState } from './cleaner_state'

export interface CacheEntry extends ChatSessionCache {
  /** Noted at the start, since a conversation's own cleaner may empty `chats`. */
  sessionId: string
  isSelected: boolean
}

/** Copies of what the user has collected from conversations. The server may have dropped the message since. */
async function collectedFiles(): Promise<string[]> {
  const [files] = await Promise.all([DirectoryInfo.mediaFiles('c'), CollectionCache.syncCollections()])
  const isCollected = (path: string) => CollectionCache.isCollection(messageOrPostOf(path), ObjectType.Chat)
  return files.map(({ path }) => path).filter(isCollected)
}

/**
 * For the running cache: the files that it leaves, since messages name them or the user has collected them, and whether it
 * looks for others among the media of conversations. It doesn't where another account's messages may name any of them, or
 * before it is known what is collected.
 */
function runningCacheBeside(conversations: Promise<ChatSessionCache[]>): [Promise<Set<string>>, boolean] {
  const withConversations = !knowsOthers(account.loginUserId) && PreferenceData.isCollectionsSync.getValue()
  const collected = withConversations ? collectedFiles() : []
  const named = Promise.all([ChatCache.getUnsentFiles(), collected, conversations]).then(
    ([unsent, copies, caches]) => {
      const urls = caches.flatMap(({ chats }) => chats.flatMap(({ chat }) => cachedMedia(chat)))
      return new Set([...unsent, ...copies, ...urls.map(DirectoryInfo.cacheFilePath)])
    },
  )
  return [named, withConversations]
}

const sizeOf = (entries: CacheEntry[]) => entries.reduce((total, { cacheSize }) => total + cacheSize, 0)

export class CleanCachePageState extends CleanerState {
  @state accessor isLoading = true
  @state accessor entries: CacheEntry[] = []
  runningCacheSize = 0
  @state accessor isRunningCacheSelected = false
  /** The mark of the row above the conversations. Marking them one by one doesn't set it. */
  @state accessor isChatCacheSelected = false

  override initState() {
    this.listen(CleanChatsCacheEvent, event => this.#takeReport(event))
    void this.loadData()
  }

  async loadData() {
    try {
      const conversations = ChatCache.getAllChatSessionCache()
      const [caches, runningCacheSize] = await Promise.all([
        conversations,
        DirectoryInfo.runningCacheSize(...runningCacheBeside(conversations)),
      ])
      // 全选 can be tapped while the sizes are measured.
      const isSelected = this.isChatCacheSelected
      this.entries = caches.map(cache => ({
        ...cache,
        sessionId: cache.chats[0]!.chat.getSessionId(),
        isSelected,
      }))
      this.runningCacheSize = runningCacheSize
    } catch (error) {
      // A sign-out closes the database under the measuring.
      if (this.mounted) throw error
    } finally {
      this.isLoading = false
    }
  }

  get totalChatCacheSize() {
    return sizeOf(this.entries)
  }

  get selectedCacheSize() {
    return (this.isRunningCacheSelected ? this.runningCacheSize : 0) + sizeOf(this.#selectedEntries)
  }

  get #selectedEntries() {
    return this.entries.filter(entry => entry.isSelected)
  }

  toggleRunningCache() {
    this.isRunningCacheSelected = !this.isRunningCacheSelected
    if (!this.isRunningCacheSelected) this.isAllSelected = false
  }

  toggleChatCache() {
    if (this.isChatCacheSelected) this.unSelectAllChatCache()
    else this.selectAllChatCache()
  }

  toggleEntry(entry: CacheEntry) {
    entry.isSelected = !entry.isSelected
    if (!entry.isSelected) this.isAllSelected = this.isChatCacheSelected = false
    this.redraw()
  }

  selectAllChatCache() {
    for (const entry of this.entries) entry.isSelected = true
    this.isChatCacheSelected = true
  }

  unSelectAllChatCache() {
    for (const entry of this.entries) entry.isSelected = false
    this.isAllSelected = this.isChatCacheSelected = false
  }

  selectAllCache() {
    this.isAllSelected = this.isRunningCacheSelected = true
    this.selectAllChatCache()
  }

  unSelectAllCache() {
    this.isRunningCacheSelected = false
    this.unSelectAllChatCache()
  }

  openEntry({ chatUser, chatGroup, chats, cacheChatsSize }: CacheEntry) {
    const user = chatUser && User.fromSimpleUser(chatUser)
    void appNavigator.push('/cleanChatCache', { chatUser: user, chatGroup, chats, cacheChatsSize })
  }

  protected async deleteSelected(spared: Set<string>) {
    const cleaned = new Set(this.#selectedEntries)
    const chats = [...cleaned].flatMap(entry => entry.chats)
    await Promise.all([this.#cleanRunningCache(), DirectoryInfo.cleanChatsCache(chats, spared)])
    this.entries = this.entries.filter(entry => !cleaned.has(entry))
    this.isChatCacheSelected = false
  }

  async #cleanRunningCache() {
    if (!this.isRunningCacheSelected) return
    // Messages may have come since the sizes were measured.
    await DirectoryInfo.cleanRunningCache(...runningCacheBeside(ChatCache.getAllChatSessionCache()))
    this.runningCacheSize = 0
    this.isRunningCacheSelected = false
  }

  #takeReport({ chats, size }: CleanChatsCacheEvent) {
    const [first] = chats.values()
    const sessionId = first?.chat?.getSessionId()
    const entry = sessionId && this.entries.find(candidate => candidate.sessionId === sessionId)
    if (!entry) return
    entry.chats = entry.chats.filter(({ chat }) => !chats.has(chat.id))
    entry.cacheSize -= size
    this.entries = this.entries.filter(other => other.cacheSize > 0 && other.chats.length > 0)
  }
}
