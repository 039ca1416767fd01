import type { ChatRow } from '../../../../cache/conversations/chat_rows'
import { eventBus } from '../../../../eventbus/event_bus'
import { CleanChatsCacheEvent } from '../../../../eventbus/events'
import { ChatType, toChatType, voiceChatTypes } from '../../../../model/enum/chat_type'
import { state } from '../../../../navigation/page_state'
import type { ArgsOf } from '../../../../navigation/route_types'
import { DirectoryInfo } from '../../../../utils/directory_info'
import { CleanerState } from './cleaner_state'

export interface CacheTab {
  label: string
  emptyText: string
  kinds: ChatType[]
}

export const voiceTab: CacheTab = {
  label: '语音',
  emptyText: '无语音缓存',
  kinds: voiceChatTypes,
}

export const cacheTabs: CacheTab[] = [
  voiceTab,
  { label: '视频', emptyText: '无视频缓存', kinds: [ChatType.Video] },
  { label: '图片', emptyText: '无图片缓存', kinds: [ChatType.Image] },
]

export class CleanChatCachePageState extends CleanerState<ArgsOf<'/cleanChatCache'>> {
  @state accessor tab = voiceTab
  /** By message id; only ever messages of the current tab. */
  readonly selection = new Map<string, ChatRow>()

  override initState() {
    this.tab = cacheTabs.find(tab => this.chatsByType(tab).length > 0) ?? voiceTab
  }

  get title(): string {
    return (this.args.chatGroup ?? this.args.chatUser)?.displayName ?? ''
  }

  chatsByType({ kinds }: CacheTab): ChatRow[] {
    return this.args.chats.filter((row): row is ChatRow =>
      Boolean(row.chat && kinds.includes(toChatType(row.chat.chatType))),
    )
  }

  get selectedCacheSize() {
    return [...this.selection.keys()].reduce(
      (total, id) => total + (this.args.cacheChatsSize.get(id) ?? 0),
      0,
    )
  }

  showTab(tab: CacheTab) {
    this.tab = tab
    this.unSelectAllCache()
  }

  updateSelectedData(row: ChatRow) {
    if (this.selection.delete(row.chat.id)) this.isAllSelected = false
    else this.selection.set(row.chat.id, row)
    this.redraw()
  }

  selectAllCache() {
    for (const row of this.chatsByType(this.tab)) this.selection.set(row.chat.id, row)
    this.isAllSelected = true
  }

  unSelectAllCache() {
    this.selection.clear()
    this.isAllSelected = false
  }

  protected async deleteSelected(spared: Set<string>) {
    // Noted first: the user may go on marking while the files are deleted.
    const [cleaned, size] = [new Map(this.selection), this.selectedCacheSize]
    await DirectoryInfo.cleanChatsCache([...cleaned.values()], spared)
    eventBus.fire(new CleanChatsCacheEvent(cleaned, size))
    const { chats } = this.args
    chats.splice(0, chats.length, ...chats.filter(({ chat }) => !chat || !cleaned.has(chat.id)))
    for (const id of cleaned.keys()) this.selection.delete(id)
  }
}
