import { ChatCache } from '../../../cache/conversations/chat_cache'
import { UpdateUserInfoEvent } from '../../../eventbus/events'
import { SearchType } from '../../../model/enum/app_state'
import { Session } from '../../../model/session'
import { SimpleUser, User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { latestOnly } from '../../../utils/latest_only'
import { showErrorSnackBar } from '../../../utils/message'
import { withoutBlanks } from '../../../utils/without_blanks'
import { sessionWith } from '../../../widget/chat/open_chat'
import { pagedChats } from '../../../widget/chat/paged_chats'
import { openProfile } from '../../../widget/people/open_profile'
import { type Found, sources } from './local_search'

const allTypes = [SearchType.Friend, SearchType.NotFriend, SearchType.ChatGroup, SearchType.ChatHistory]
/** Of each kind, where all kinds are searched. */
const shownCount = 3
const keyChatsPageSize = 100

export interface Section {
  searchType: SearchType
  rows: Found[]
  hasMore: boolean
}

/** Searches this phone at each change of the text. What is shown always belongs to the present text. */
export abstract class LocalSearchState<Args = void> extends PageState<Args> {
  @state accessor text = ''
  /** Only those with rows. */
  @state accessor sections: Section[] = []
  @state accessor isSearching = false

  override initState() {
    // The profile of somebody who was found may have told.
    this.listen(UpdateUserInfoEvent, ({ user }) => {
      const renewed = (found: Found) => {
        if (found instanceof User) return found.id === user.id ? user : found
        const shown = 'session' in found ? found.session : found.chatGroup
        shown.updateUser(SimpleUser.fromUser(user))
        return found
      }
      this.sections = this.sections.map(section => ({ ...section, rows: section.rows.map(renewed) }))
    })
  }

  /** What was found may have been deleted meanwhile, or renamed. */
  override didPopNext() {
    void this.#search()
  }

  /** What is searched for. */
  get key() {
    return this.text.trim()
  }

  /** A section comes again when it has grown. */
  protected abstract find(key: string): AsyncIterable<Section>
  protected abstract openUser(user: User): void

  type(text: string) {
    this.text = text
    this.sections = []
    return this.run()
  }

  run() {
    this.isSearching = this.key !== ''
    return this.#search()
  }

  readonly #search = latestOnly(async () => {
    const { key } = this
    const isWanted = () => this.mounted && key === this.key
    if (!key || !isWanted()) return
    const found = new Map<SearchType, Section>()
    try {
      for await (const section of this.find(key)) {
        if (!isWanted()) return
        if (!section.rows.length) continue
        found.set(section.searchType, section)
        this.#show(section)
      }
      if (isWanted()) this.sections = [...found.values()]
    } catch (error) {
      // A sign-out closes the database under the search.
      if (this.mounted) throw error
    } finally {
      if (key === this.key) this.isSearching = false
    }
  })

  /** What an earlier search has found stays until there is as much again. */
  #show(section: Section) {
    const place = this.sections.findIndex(({ searchType }) => searchType === section.searchType)
    if (place < 0) this.sections = [...this.sections, section]
    else if (section.rows.length >= this.sections[place]!.rows.length)
      this.sections = this.sections.with(place, section)
  }

  open(found: Found) {
    if (found instanceof User) this.openUser(found)
    else if ('chatGroup' in found)
      void appNavigator.push('/chat', { session: Session.fromChatGroup(found.chatGroup) })
    else void appNavigator.push('/keyChats', { session: found.session, key: found.key, keyValue: this.text })
  }
}

/** The first few of every kind. */
export class SearchPageState extends LocalSearchState {
  get hasFoundNothing(): boolean {
    return this.text !== '' && !this.isSearching && !this.sections.length
  }

  /** The messages come last, since they take longest. */
  protected async *find(key: string) {
    for (const searchType of allTypes)
      for await (const rows of sources[searchType].query(key, { maxCount: shownCount + 1 }))
        yield { searchType, rows: rows.slice(0, shownCount), hasMore: rows.length > shownCount }
  }

  protected openUser(user: User) {
    openProfile(user)
  }
}

/** All of one kind. */
export class SearchByTypePageState extends LocalSearchState<ArgsOf<'/searchByType'>> {
  override initState() {
    super.initState()
    void this.type(this.args.keyValue)
  }

  protected async *find(key: string) {
    const { searchType } = this.args
    for await (const rows of sources[searchType].query(key)) yield { searchType, rows, hasMore: false }
  }

  protected openUser(user: User) {
    void appNavigator.push('/chat', { session: sessionWith(user) })
  }
}

/** One conversation's matches. A common word has tens of thousands, so they are read as the user scrolls. */
export class KeyChatsPageState extends PageState<ArgsOf<'/keyChats'>> {
  readonly chats = pagedChats(this, keyChatsPageSize, cursor =>
    ChatCache.queryChatDataByKeyInSession(
      this.args.session.sessionId,
      this.args.key,
      cursor,
      keyChatsPageSize,
    ),
  )

  override initState() {
    void this.chats.loadMore()
  }

  /** The conversation may have been opened from here, and messages deleted in it. */
  override didPopNext() {
    void this.chats.renew()
  }

  toChat() {
    const { chatUser, chatGroup } = this.args.session
    const session = chatUser ? Session.fromFriend(chatUser) : chatGroup && Session.fromChatGroup(chatGroup)
    if (session) void appNavigator.push('/chat', { session })
  }
}

/** A phone number is stored without the blanks that a copied one brings; a name may have some. */
function keyOf(text: string): string {
  const number = withoutBlanks(text)
  return /^\d+$/.test(number) ? number : text
}

/** Asks the server for users, when the keyboard's search key is pressed. */
export class SearchUserPageState extends PageState<ArgsOf<'/searchUser'>> {
  @state accessor text = ''
  /** The last answer; none before the first, and none once the field has been cleared. */
  @state accessor users: User[] | undefined
  /** Only the latest question is answered. */
  #questions = 0

  override initState() {
    this.text = this.args.content
    void this.run()
  }

  async type(text: string) {
    this.text = text
    if (!text) await this.run()
  }

  async run() {
    const question = ++this.#questions
    if (!this.text) {
      this.users = undefined
      return
    }
    const reply = await appNavigator.showBusy(HttpApi.searchUser({ key: keyOf(this.text) }))
    if (question !== this.#questions || !this.mounted) return
    if (reply.code === 0) this.users = reply.users
    else showErrorSnackBar(reply.msg)
  }
}
