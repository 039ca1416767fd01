import { lookUp } from '../../../answers/look_up'
import { whenOnlineAgain } from '../../../answers/when_online'
import type { AIActorSession } from '../../../model/ai_actor'
import { nowInSeconds } from '../../../model/time'
import { HttpApi } from '../../../net/http_api'
import { FailureCode, isUnsure, isUnanswered } from '../../../net/response/failure_code'
import { latestOnly } from '../../../utils/latest_only'
import { showErrorSnackBar, showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import type { SpeechDraft } from '../../../widget/chat/speech_draft'
import { type ActorChatList, isOwn, wordsOf } from './actor_chat_list'

const pageSize = 10
const loadFailure = '数据加载失败'

/** What the history and the sending need of their screen. */
export interface ActorChatScreen {
  readonly mounted: boolean
  readonly list: ActorChatList
  readonly draft: SpeechDraft
  redraw(): void
  /** Draws the list, and shows its end. */
  jumpToMessageListBottom(): void
}

/** The user's sessions with one actor: the one that is written into, and what was said in all of them. */
export class ActorHistory {
  session: AIActorSession | undefined
  noMorePrevious = false
  isLoadingPrevious = false
  /** The session at the top of the list. Starting a new one doesn't change where older pages come from. */
  #oldestSessionId: string | undefined
  /** Those that have been written into since the chat was opened. */
  readonly #writtenIds = new Set<string>()
  #opening: Promise<void> | undefined
  readonly #refreshWhenOnline = whenOnlineAgain(() => this.screen.mounted && this.refresh())
  readonly #openWhenOnline = whenOnlineAgain(
    () => this.screen.mounted && this.getLatestActorSession({ isRepeat: true }),
  )

  constructor(
    private readonly screen: ActorChatScreen,
    private readonly actorId: string,
  ) {}

  get sessionId(): string {
    return this.session?.id ?? ''
  }

  /** Goes on with the latest session, or starts the first. Whoever asks meanwhile waits for the same. */
  getLatestActorSession({ isRepeat = false } = {}): Promise<void> {
    return (this.#opening ??= this.#open(isRepeat).finally(() => (this.#opening = undefined)))
  }

  async #open(isRepeat: boolean): Promise<void> {
    const { session, actorId } = this
    const ask = () => HttpApi.getLatestActorSession({ actorId })
    let reply = await ask()
    // Mostly the trouble is over in a moment.
    if (!session && reply.code === FailureCode.ServerInTrouble) reply = await ask()
    // The user may have begun a new one meanwhile, which is the latest now.
    if (session !== this.session) return this.#open(isRepeat)
    if (reply.code === 0) {
      // An earlier request for a new one can have been done, though its reply was lost.
      if (session && session.id !== reply.session.id) this.#begin(reply.session)
      else this.#goOnIn(reply.session)
    } else {
      // Only the server can say that there is none. The actor would know nothing in a new one of what was said before.
      const isUnknown = isUnanswered(reply)
      if (isUnknown) this.#openWhenOnline()
      if (session) return
      if (isUnknown) return isRepeat ? undefined : this.#tellNoSession()
      // A voice may still wait for the first one when the chat has been left.
      if (!(await this.createActorSession())) return
    }
    if (!this.screen.mounted) return
    this.screen.redraw()
    await this.loadPreviousList()
  }

  /** Whether there is a new session. The one that is asked for last is the latest. */
  readonly createActorSession = latestOnly(async (): Promise<boolean> => {
    const { actorId, sessionId } = this
    const reply = await HttpApi.createActorSession({ actorId })
    // It may have been made all the same. Asking for it again would make another.
    const found = isUnsure(reply) ? await HttpApi.getLatestActorSession({ actorId }) : reply
    // The server may give back the present one, if nothing has been said in it.
    if (found.code === 0 && (found === reply || found.session.id !== sessionId)) {
      this.#begin(found.session)
      return true
    }
    if (isUnsure(reply) && isUnanswered(found)) this.#openWhenOnline()
    this.#tellNoSession()
    return false
  })

  #begin(session: AIActorSession) {
    this.#goOnIn(session)
    this.screen.list.addDivider('end')
    this.screen.jumpToMessageListBottom()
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

  /** Fetches what is new or has changed. */
  async loadLatestList() {
    if (!(await this.refresh())) this.#tellLoadFailure()
  }

  /** As `loadLatestList`, but silent: it answers whether it could. If not, it is made up for. */
  readonly refresh = latestOnly(async () => {
    const { code } = await this.#readNews()
    if (code !== 0) this.#refreshWhenOnline()
    return code === 0
  })

  /** Something was sent, and its answer didn't come, or not all of it. */
  readonly findSent = () =>
    lookUp(
      () => this.#readNews(),
      ({ code }) => code !== 0 && this.#refreshWhenOnline(),
    )

  async #readNews(): Promise<{ code: number }> {
    const { list, draft } = this.screen
    // A voice may be finished only after a newer session has begun.
    for (const sessionId of this.#writtenIds) {
      const reply = await HttpApi.getLatestAIActorSessionChats({ sessionId, minTime: list.finishedUntil })
      if (reply.code !== 0) return reply
      for (const chat of reply.chats)
        if (isOwn(chat) && !list.has(chat.id)) draft.arrived(wordsOf(chat), chat.createdAt)
      list.refresh(reply.chats)
      this.screen.redraw()
    }
    return { code: 0 }
  }

  #tellNoSession() {
    if (this.screen.mounted) showErrorSnackBar('创建对话失败')
  }

  #tellLoadFailure() {
    if (this.screen.mounted) showToast(loadFailure)
  }
}
