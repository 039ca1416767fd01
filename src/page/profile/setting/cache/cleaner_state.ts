import { ChatCache } from '../../../../cache/conversations/chat_cache'
import { eventBus } from '../../../../eventbus/event_bus'
import { CleanCacheEvent } from '../../../../eventbus/events'
import { mqttClient } from '../../../../manager/messages/push_client'
import { PageState, state } from '../../../../navigation/page_state'
import { runBusy } from '../../../../utils/run_busy'
import { formatSize } from '../../../../utils/files'
import { confirmDialog } from '../../../../widget/dialogs/confirm_dialog'

/** A screen on which cached files are marked, and deleted after a question. */
export abstract class CleanerState<Args = void> extends PageState<Args> {
  /** The mark of 全选. Marking everything one by one doesn't set it. */
  @state accessor isAllSelected = false
  @state accessor isCleaning = false

  /** In bytes. */
  abstract get selectedCacheSize(): number
  abstract selectAllCache(): void
  abstract unSelectAllCache(): void
  /** Deletes what is marked, but for the files in `spared`, and takes it off the screen. */
  protected abstract deleteSelected(spared: Set<string>): Promise<void>

  toggleAll() {
    if (this.isAllSelected) this.unSelectAllCache()
    else this.selectAllCache()
  }

  async askToClean() {
    if (!this.selectedCacheSize || this.isCleaning) return
    if (await confirmDialog(`确定清理${formatSize(this.selectedCacheSize)}缓存？`))
      await this.cleanSelectCaches()
  }

  async cleanSelectCaches() {
    await runBusy(this, 'isCleaning', async () => {
      // Asked now: a message may have failed since the sizes were measured.
      await this.deleteSelected(await ChatCache.getUnsentFiles())
      this.isAllSelected = false
      eventBus.fire(new CleanCacheEvent())
      // What there was no room to store comes again with a new connection.
      mqttClient.disconnect(true)
    })
  }
}
