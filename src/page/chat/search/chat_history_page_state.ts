import type { ChatRow } from '../../../cache/conversations/chat_rows'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import type { ChatData } from '../../../model/chat_data'
import { PageState } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import type { ListControl } from '../timeline/chat_scroller'
import { ChatTimeline } from '../timeline/chat_timeline'

/** A conversation around a message that was found, to be read only. */
export class ChatHistoryPageState extends PageState<ArgsOf<'/chatHistory'>> {
  timeline!: ChatTimeline
  /** Set by the view. */
  list: ListControl<ChatData> | null = null

  override initState() {
    this.timeline = new ChatTimeline(this, this.args.session.sessionId)
    void this.#loadDataInRange(this.args.chatData as ChatRow)
  }

  override dispose() {
    AudioPlayerManager.stop()
  }

  async #loadDataInRange(found: ChatRow) {
    await this.timeline.openAt(found)
    const row = this.timeline.find(found.chat.id)
    if (row) await this.list?.jumpTo(row)
  }
}
