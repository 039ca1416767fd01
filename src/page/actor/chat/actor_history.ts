import type { AIActorSession } from '../../../model/ai_actor'
import { nowInSeconds } from '../../../model/time'
import { HttpApi } from '../../../net/http_api'
import { showErrorSnackBar, showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import type { ActorChatList } from './actor_chat_list'

const pageSize = 10
const loadFailure = '数据加载失败'

/** What the history and the sending need of their screen. */
export interface ActorChatScreen {
  readonly mounted: boolean
  readonly list: ActorChatList
  redraw(): void
  /** Draws the list, and shows its end. */
  jumpToMessageListBottom(): void
}

/** The user's sessions with one actor: the one that is written into, and what was said in all of them. */
export class ActorHistory {
  session: AIActorSession | undefined
  noMorePrevious = false
  isLoadingPrevious = false
  isLoadingLatest = false
  /** The session at the top of the list. Starting a new one doesn't change where older pages come from. */
  #oldestSessionId: string | undefined
  /** Those that have been written into since the chat was opened. */
  readonly #writtenIds = new Set<string>()
  #opening: Promise<void> | undefined

  constructor(
    private readonly screen: ActorChatScreen,
    private readonly actorId: string,
  ) {}

  get sessionId(): string {
    return this.session?.id ?? ''
  }

  /** Goes on with the latest session, or starts the first. Whoever asks meanwhile waits for the same. */
  getLatestActorSession(): Promise<void> {
    return (this.#opening ??= this.#open().finally(() => (this.#opening = undefined)))
  }

  async #open(): Promise<void> {
    const { session } = this
    const reply = await HttpApi.getLatestActorSession({ actorId: this.actorId })
    // The user may have begun a new one meanwhile, which is the latest now.
    if (session !== this.session) return this.#open()
    // A voice may still wait for it when the chat has been left.
    if (reply.code === 0) this.#goOnIn(reply.session)
    if (!this.screen.mounted || (reply.code !== 0 && !(await this.createActorSession()))) return
    this.screen.redraw()
    await this.loadPreviousList()
  }

  /** Whether there is a new session. */
  async createActorSession(): Promise<boolean> {
    const reply = await HttpApi.createActorSession({ actorId: this.actorId })
    if (reply.code !== 0) {
      if (this.screen.mounted) showErrorSnackBar('创建对话失败')
      return false
    }
    this.#goOnIn(reply.session)
    this.screen.list.addDivider('end')
    this.screen.jumpToMessageListBottom()
    return true
  }

  #goOnIn(session: AIActorSession) {
    this.session = session
    this.#writtenIds.add(session.id)
  }

  /** Loads one page of older messages; after a short one, it goes on with the session before. */
  async loadPreviousList() {
    if (!this.session) return this.getLatestActorSession()
    if (this.noMorePrevious) return
    const readPages = async () => {
      while (this.screen.mounted && (await this.#readPage()));
    }
    await runBusy(this, 'isLoadingPrevious', readPages, loadFailure)
  }

  /** True when it has crossed into an earlier session. */
  async #readPage(): Promise<boolean> {
    const { list } = this.screen
    const reply = await HttpApi.getPreviousAIActorSessionChats({
      sessionId: (this.#oldestSessionId ??= this.sessionId),
      size: pageSize,
      maxTime: list.chats[0]?.createdAt ?? nowInSeconds(),
    })
    if (reply.code !== 0) {
      this.#tellLoadFailure()
      return false
    }
    const { chats, latestSessionIds } = reply
    list.addOlder(chats)
    const isSessionRead = chats.length < pageSize
    const earlierId = isSessionRead ? latestSessionIds[0] : undefined
    if (earlierId) {
      this.#oldestSessionId = earlierId
      list.addDivider('front')
    } else this.noMorePrevious = isSessionRead
    this.screen.redraw()
    return earlierId !== undefined
  }

  /** Fetches what is new or has changed. A voice may be finished only after a newer session has begun. */
  async loadLatestList() {
    const { list } = this.screen
    for (const sessionId of this.#writtenIds) {
      const reply = await HttpApi.getLatestAIActorSessionChats({ sessionId, minTime: list.finishedUntil })
      if (reply.code !== 0) return this.#tellLoadFailure()
      list.refresh(reply.chats)
      this.screen.redraw()
    }
  }

  #tellLoadFailure() {
    if (this.screen.mounted) showToast(loadFailure)
  }
}
