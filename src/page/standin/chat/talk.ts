import type { AIStandInChat, AIStandInSession } from '../../../model/ai_stand_in'
import { PreferenceData } from '../../../utils/preferences'

const { endedTalks } = PreferenceData

/** A session with a stand-in as one of its two people sees it. It changes the session in place. */
export class Talk {
  readonly #wasOver: boolean

  constructor(
    public session: AIStandInSession,
    /** The id of who looks at it. */
    private readonly me: string | undefined,
  ) {
    this.#wasOver = session.isOver
  }

  get isOwnStandIn(): boolean {
    return this.session.aiStandInUserId === this.me
  }

  /** True of both sides when the owner tries out his own stand-in. */
  get isVisitor(): boolean {
    return this.session.userId === this.me
  }

  /** The stand-in sends under its owner's id, so only `isManually` tells the two apart. */
  isAtRight({ isManually, senderId }: AIStandInChat): boolean {
    return isManually || (senderId === this.me && !this.isOwnStandIn)
  }

  get isWaitingAudio(): boolean {
    const { chats, isOver, manuallyEnd } = this.session
    const last = chats.at(-1)
    if (!last || isOver || manuallyEnd) return false
    return this.isOwnStandIn ? last.isManually : last.senderId === this.me
  }

  /** The id of what plays when the chat opens, if anything does. */
  firstToPlay(openingLineId: string | undefined): string | undefined {
    const last = this.session.chats.at(-1)
    if (!last) return openingLineId
    return this.isAtRight(last) ? undefined : last.id
  }

  /** Adds a pushed chat, and tells whether it belongs here and is new. */
  takeAnswer(chat: AIStandInChat, isOver: boolean): boolean {
    const { session } = this
    if (this.#wasOver || chat.senderId !== session.aiStandInUserId || this.has(chat)) return false
    session.chats.push(chat)
    session.isOver ||= isOver
    return true
  }

  /** To be called as a voice is sent; gives what adds it once confirmed, before any answer that has overtaken it. */
  beginSend(): (chat: AIStandInChat) => void {
    const earlier = new Set(this.session.chats.map(({ id }) => id))
    const isNewAnswer = ({ id, senderId, isManually }: AIStandInChat) =>
      !earlier.has(id) && senderId === this.session.aiStandInUserId && !isManually
    return chat => {
      if (this.has(chat)) return
      const { chats } = this.session
      const place = chats.findIndex(isNewAnswer)
      chats.splice(place < 0 ? chats.length : place, 0, chat)
    }
  }

  /** Whether who looks at it has ended it by hand. That was the visitor, unless the owner did so on this phone. */
  get isEndedByMe(): boolean {
    return this.isVisitor || endedTalks.getValue().includes(this.session.id)
  }

  endByHand() {
    if (!this.isVisitor) endedTalks.setVal(endedTalks.getValue().concat(this.session.id))
    this.session.manuallyEnd = this.session.isOver = true
  }

  has({ id }: AIStandInChat): boolean {
    return this.session.chats.some(chat => chat.id === id)
  }
}
