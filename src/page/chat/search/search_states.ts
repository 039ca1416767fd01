import { ChatCache } from '../../../cache/conversations/chat_cache'
import { keyPageSize, memberPageSize } from '../../../cache/conversations/chat_queries'
import type { ChatRow } from '../../../cache/conversations/chat_rows'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import { ChatType, voiceChatTypes } from '../../../model/enum/chat_type'
import type { Session } from '../../../model/session'
import type { User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import { latestOnly } from '../../../utils/latest_only'
import { pagedChats } from '../../../widget/chat/paged_chats'
import { PeoplePickerState } from '../../../widget/people/people_picker_state'
import { memberSource } from '../../../widget/people/people_sources'

type InSession = { session: Session }

const voicePageSize = 20
const gridPageSize = 60

/** The messages of one conversation that contain what is typed. */
export class SearchChatPageState extends PageState<InSession> {
  @state accessor text = ''
  readonly results = pagedChats(this, keyPageSize, cursor =>
    cursor ? this.#query(cursor) : this.#firstPage(),
  )

  /** A rare word takes a look at every message, and pinyin is typed faster than that. */
  readonly #firstPage = latestOnly(() => this.#query(''))

  type(text: string) {
    this.text = text
    return this.run()
  }

  run() {
    return this.results.restart()
  }

  async #query(cursor: string): Promise<ChatRow[]> {
    if (!this.text || !this.mounted) return []
    return ChatCache.queryChatDataByKeyInSession(this.args.session.sessionId, this.text, cursor)
  }
}

/** Some of a conversation's messages, the newest first. */
export abstract class BrowseState<Args extends InSession = InSession> extends PageState<Args> {
  abstract readonly results: ReturnType<typeof pagedChats>

  override initState() {
    void this.results.loadMore()
  }

  protected ofTypes(types: ChatType[], size: number) {
    return pagedChats(this, size, cursor =>
      ChatCache.queryChatDataByChatTypes(this.args.session.sessionId, types, cursor, size),
    )
  }
}

export class SearchImageChatPageState extends BrowseState {
  readonly results = this.ofTypes([ChatType.Image], gridPageSize)
}

export class SearchVideoChatPageState extends BrowseState {
  readonly results = this.ofTypes([ChatType.Video], gridPageSize)
}

export class SearchAudioChatPageState extends BrowseState {
  readonly results = this.ofTypes(voiceChatTypes, voicePageSize)

  locate(chatData: ChatRow) {
    AudioPlayerManager.stop()
    void appNavigator.push('/chatHistory', { session: this.args.session, chatData })
  }
}

export class SearchChatByUserState extends BrowseState<InSession & { user: User }> {
  readonly results = pagedChats(this, memberPageSize, cursor =>
    ChatCache.queryChatDataByUser(this.args.session.sessionId, this.args.user.id, cursor),
  )
}

/** The members of a group; a tap shows what that one has written. */
export class SelectChatGroupMembersPageState extends PeoplePickerState<InSession> {
  protected source = () =>
    memberSource(this.args.session.chatGroup?.memberIds ?? [], { isIgnoreLoginUser: false })

  override tap(user: User) {
    void appNavigator.push('/searchChatByUser', { session: this.args.session, user })
  }
}
