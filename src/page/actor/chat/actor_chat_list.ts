import { account } from '../../../model/account'
import { AIActorChat } from '../../../model/ai_actor'
import { AIActorChatType } from '../../../model/enum/named_enums'
import { changed } from '../../../model/json'
import { clockError, nowInSeconds } from '../../../model/time'

/** An actor's voice in any other state is still being made. */
export const ChatState = { Sending: 'Sending', Generated: 'Generated', Failed: 'Failed', Timeout: 'Timeout' }

/** How many messages share a run. */
const runLength = 10

const localPrefix = 'local '
const isLocal = ({ id }: AIActorChat) => id.startsWith(localPrefix)
export const isOwn = ({ senderId }: AIActorChat) => senderId === account.loginUserId

/** What a message says, in writing or aloud. */
export const wordsOf = ({ audio, content }: AIActorChat) => audio?.asrContent ?? content

/**
 * The messages on screen, oldest first. An id is listed once, by whichever way it comes first. A message that changes
 * is replaced by a new record, so that a row can tell whether it has to be drawn again. Only a growing answer is changed in
 * place, and draws its own row.
 */
export class ActorChatList {
  readonly chats: AIActorChat[] = []
  #made = 0
  /** How many have been put before the first that came. */
  #older = 0
  /** The server's id of a message to that of its placeholder. */
  readonly #placeholderIds = new Map<string, string>()
  readonly #rowDrawings = new WeakMap<AIActorChat, () => void>()

  /** For the view: what drawing this one message means. */
  drawWith(chat: AIActorChat, draw: () => void) {
    this.#rowDrawings.set(chat, draw)
  }

  /** The messages in runs, by number. Whatever comes before or after a message, it stays in its run. */
  get runs(): Map<number, AIActorChat[]> {
    const runs = new Map<number, AIActorChat[]>()
    for (const [index, chat] of this.chats.entries()) {
      const number = Math.floor((index - this.#older) / runLength)
      runs.set(number, [...(runs.get(number) ?? []), chat])
    }
    return runs
  }

  /** Stays the same when a placeholder gives way to the server's copy. */
  keyOf({ id }: Pick<AIActorChat, 'id'>): string {
    return this.#placeholderIds.get(id) ?? id
  }

  has(id: string): boolean {
    return this.#indexOf(id) >= 0
  }

  /** Up to this time nothing can change any more. */
  get finishedUntil(): number {
    const firstOpen = this.chats.findIndex(chat => chat.state !== ChatState.Generated)
    return this.chats[(firstOpen < 0 ? this.chats.length : firstOpen) - 1]?.createdAt ?? 0
  }

  addDivider(where: 'front' | 'end') {
    const divider = this.#local({ chatType: AIActorChatType.NewSession })
    if (where === 'front') this.#putBefore([divider])
    else this.chats.push(divider)
  }

  /** Shows what the user sends before the server has it; gives its id. */
  addPlaceholder(content: Partial<AIActorChat>): string {
    const placeholder = this.#local({ ...content, state: ChatState.Sending })
    this.chats.push(placeholder)
    return placeholder.id
  }

  confirm(placeholderId: string, copy: AIActorChat) {
    if (this.has(placeholderId)) this.chats.splice(this.#indexOf(placeholderId), 1)
    this.#placeholderIds.set(copy.id, placeholderId)
    this.#merge(copy)
  }

  /** Whether anything has been said to it since the user sent this. */
  isAnswered(placeholderId: string): boolean {
    const index = this.chats.findIndex(chat => this.keyOf(chat) === placeholderId)
    return index >= 0 && this.chats.slice(index).some(chat => !isOwn(chat))
  }

  /** Takes the present form of a message. */
  put(chat: AIActorChat) {
    const index = this.#indexOf(chat.id)
    this.chats[index < 0 ? this.chats.length : index] = chat
  }

  setState(id: string, state: string) {
    const chat = this.chats[this.#indexOf(id)]
    if (chat) this.put(changed(chat, { state }))
  }

  appendText(id: string, piece: string) {
    const chat = this.chats[this.#indexOf(id)]
    if (!chat) return
    if (chat.chatType === AIActorChatType.Text) chat.content += piece
    else if (chat.chatType === AIActorChatType.Audio && chat.audio) chat.audio.asrContent += piece
    this.#rowDrawings.get(chat)?.()
  }

  addOlder(newestFirst: AIActorChat[]) {
    this.#putBefore(newestFirst.filter(({ id }) => !this.has(id)).toReversed())
  }

  /** What is older than the list is left to the older pages, which put it in its place. */
  refresh(newestFirst: AIActorChat[]) {
    for (const chat of newestFirst.toReversed()) {
      const oldest = this.chats.find(other => !isLocal(other))?.createdAt ?? 0
      const placeholder = this.has(chat.id) ? undefined : this.#placeholderOf(chat)
      if (placeholder) this.#replace(placeholder, chat)
      else if (this.has(chat.id)) this.#merge(chat)
      else if (chat.createdAt >= oldest) this.#insert(chat)
    }
  }

  /** What the user has sent from here can be on the server though its reply is late or lost. */
  #placeholderOf(copy: AIActorChat): AIActorChat | undefined {
    const isSame = (chat: AIActorChat) =>
      isLocal(chat) &&
      chat.chatType === copy.chatType &&
      wordsOf(chat) === wordsOf(copy) &&
      chat.createdAt <= copy.createdAt + clockError
    const lag = (chat: AIActorChat) => Math.abs(chat.createdAt - copy.createdAt)
    const candidates = isOwn(copy) ? this.chats.filter(isSame) : []
    return candidates.toSorted((one, other) => lag(one) - lag(other))[0]
  }

  /** Something older than the last can come after it, if the first reply was lost. */
  #insert(chat: AIActorChat) {
    const before = this.chats.findLastIndex(({ createdAt }) => createdAt <= chat.createdAt)
    this.chats.splice(before + 1, 0, chat)
  }

  #replace(placeholder: AIActorChat, copy: AIActorChat) {
    this.#placeholderIds.set(copy.id, placeholder.id)
    this.chats[this.#indexOf(placeholder.id)] = copy
  }

  #putBefore(older: AIActorChat[]) {
    this.chats.unshift(...older)
    this.#older += older.length
  }

  /** A copy may have been long on its way: it doesn't undo what has been finished meanwhile. */
  #merge(copy: AIActorChat) {
    const isFinished = this.chats[this.#indexOf(copy.id)]?.state === ChatState.Generated
    if (!isFinished || copy.state === ChatState.Generated) this.put(copy)
  }

  #indexOf(id: string): number {
    return this.chats.findLastIndex(chat => chat.id === id)
  }

  #local(content: Partial<AIActorChat>): AIActorChat {
    const id = `${localPrefix}${++this.#made}`
    return AIActorChat.of({ id, senderId: account.loginUserId, createdAt: nowInSeconds(), ...content })
  }
}
