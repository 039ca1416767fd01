import type { ChatRow } from '../../cache/conversations/chat_rows'
import { MediaCache } from '../../cache/posts/media_cache'
import { type Cancel, eventBus } from '../../eventbus/event_bus'
import {
  NewPushChatEvent,
  NewWithdrawChatEvent,
  ObjectLikeEvent,
  UpdateMediaPermissionEvent,
  UpdateUserInfoEvent,
} from '../../eventbus/events'
import { noteCopies, type Said, say } from '../../answers/say'
import { account } from '../../model/account'
import { Chat, type Media } from '../../model/chat'
import { ChatData, ChatDataState } from '../../model/chat_data'
import { ChatType } from '../../model/enum/chat_type'
import { ObjectType, SessionType } from '../../model/enum/enums'
import { changed } from '../../model/json'
import { mentionsIn } from '../../model/mentions'
import { nowInSeconds } from '../../model/time'
import { SimpleUser, type User } from '../../model/user'
import type { Voice } from '../../model/voice'
import type { AnyPageState } from '../../navigation/page_state'
import { appNavigator } from '../../navigation/navigator'
import { HttpApi } from '../../net/http_api'
import { hearReturn } from '../../answers/when_online'
import { latestOnly } from '../../utils/latest_only'
import { showErrorSnackBar } from '../../utils/message'
import { pause } from '../../utils/pause'
import { Watchers } from '../../utils/watchers'
import { draftFor } from '../../widget/chat/speech_draft'

/** In milliseconds: near its end a list asks for more at every movement of the finger. */
const pauseAfterFailure = 1000

const isUnsent = ({ state }: ChatRow) => state === ChatDataState.Sending || state === ChatDataState.Failed

/** Whether the server took the comment only after it had read the post. An earlier one is listed, or on a later page. */
const isAcceptedSince = ({ chats }: Media, { chat, state }: ChatRow) =>
  state === ChatDataState.TempSent &&
  chats.every(({ id, createdAt }) => id !== chat.id && createdAt <= chat.createdAt)

/** In seconds: how long the push that tells of a comment may take. */
const longestDelay = 120

/** Sends a voice as a comment on a post, or as the answer to a comment of `toUser`. */
export const sendVoiceComment = (
  { id: mediaId }: Media,
  { fields, audio, atUsers }: Voice,
  ends: Pick<Said<Chat>, 'draft' | 'take' | 'drop'>,
  toUser?: SimpleUser,
) =>
  say(
    { place: mediaId, audio, ...ends },
    () =>
      HttpApi.addMediaAIAudioChat({
        mediaId,
        toUserId: toUser?.id,
        ...fields,
        atUsers: mentionsIn(atUsers, audio.asrContent),
      }),
    () => HttpApi.getMedia({ mediaId }),
    ({ media }) => media.chats,
  )

/** What stands for such a comment until the server has answered. */
export function sendingComment(media: Media, { audio }: Voice, toUser?: SimpleUser): ChatRow {
  const chat = Chat.of({
    id: audio.id,
    sessionType: SessionType.User,
    sender: SimpleUser.fromUser(account.loginUser!),
    chatUser: toUser ?? media.user,
    chatType: toUser ? ChatType.MediaAudioReply : ChatType.MediaAudio,
    audio,
    createdAt: nowInSeconds(),
  })
  return ChatData.message(chat, ChatDataState.Sending)
}

/**
 * A post as one screen shows it, with the comments loaded so far. The screen owns it and passes the events on
 * (`hearPostEvents`), since a card that isn't built yet would miss them. It changes its `media` in place.
 */
export class PostState {
  /** Newest first. A row stays the same object while its comment is sent. */
  chats: ChatRow[] = []
  isLoadingChats = false
  #noMoreChats = false
  /** Former friends, whose comments are left out, and those comments: they still count towards the total. */
  readonly #hiddenSenderIds = new Set<string>()
  readonly #hiddenChatIds = new Set<string>()
  readonly #watchers = new Watchers()

  constructor(public media: Media) {
    this.#setRows(media.chats.map(chat => ChatData.message(chat)))
  }

  /** Calls back at each change, so that only this post is drawn again. */
  watch(changed: () => void): Cancel {
    return this.#watchers.add(changed)
  }

  /** Begins anew with what the server has sent. Comments that it can't know yet stay. */
  reload(media: Media) {
    this.media = media
    this.#noMoreChats = false
    this.#hiddenSenderIds.clear()
    this.#hiddenChatIds.clear()
    const { chats } = media
    const unknown = this.chats.filter(row => isUnsent(row) || isAcceptedSince(media, row))
    this.#setRows([...unknown, ...chats.map(chat => ChatData.message(chat))])
    noteCopies(media.id, chats)
  }

  get hasMoreChats(): boolean {
    // The total was counted before anything was written here.
    const loaded = this.chats.filter(({ state }) => state === ChatDataState.Sent).length
    return !this.#noMoreChats && this.media.totalChatCount > loaded + this.#hiddenChatIds.size
  }

  /** Appends the next page of comments. A failure says nothing: the user can ask again. */
  async loadMoreChats() {
    if (this.isLoadingChats || !this.hasMoreChats) return
    const { media } = this
    this.isLoadingChats = true
    this.#watchers.tell()
    try {
      const reply = await HttpApi.getMediaChats({ mediaId: media.id, lastScore: media.lastChatScore })
      if (reply.code !== 0) return await pause(pauseAfterFailure)
      if (media !== this.media) return
      // A post from the phone's store has no cursor, and gets its first comments again.
      const listed = new Set(this.chats.map(({ chat }) => chat.id))
      const added = reply.chats.filter(({ id }) => !listed.has(id)).map(chat => ChatData.message(chat))
      media.lastChatScore = reply.lastScore
      this.#noMoreChats = reply.noMoreData
      this.#setRows([...this.chats, ...added])
    } finally {
      this.isLoadingChats = false
      this.#watchers.tell()
    }
  }

  /**
   * Shows the comment, or the answer to another, at once; it stays, marked so, when the server doesn't take it. Answers
   * whether it did.
   */
  async addMediaAIAudioChat(voice: Voice, answered?: Chat): Promise<boolean> {
    const toUser = answered?.sender
    const row = sendingComment(this.media, voice, toUser)
    const draft = answered ? draftFor('comment', answered.id) : draftFor('post', this.media.id)
    const drop = () => this.removeMediaChat(row)
    const take = (chat: Chat) => {
      // A refresh or a further page may have brought it already.
      if (this.chats.some(other => other.chat.id === chat.id)) drop()
      // Another screen may have read it, which applies each like to it, too: a shared one would count it twice.
      Object.assign(row, { chat: changed(chat, {}), state: ChatDataState.TempSent })
      this.#setRows(this.chats)
    }
    this.#setRows([row, ...this.chats])
    try {
      await sendVoiceComment(this.media, voice, { draft, take, drop }, toUser)
    } finally {
      if (row.state === ChatDataState.Sending) row.state = ChatDataState.Failed
      this.#setRows(this.chats)
    }
    return row.state !== ChatDataState.Failed
  }

  /** Looks whether a comment that counts as failed, and was written since then, has arrived after all. */
  async findFailed(since = 0) {
    const isSought = ({ state, chat }: ChatRow) => state === ChatDataState.Failed && chat.createdAt >= since
    if (this.chats.some(isSought)) await this.#lookForFailed()
  }

  /** Every message that comes may be the news of it. */
  readonly #lookForFailed = latestOnly(async () => {
    const reply = await HttpApi.getMedia({ mediaId: this.media.id })
    if (reply.code === 0) noteCopies(this.media.id, reply.media.chats)
  })

  /** For a comment that the server never got. */
  removeMediaChat(row: ChatRow) {
    this.#setRows(this.chats.filter(other => other !== row))
  }

  async withdrawMediaChat({ chat }: ChatRow) {
    const isCurrent = account.watch()
    const reply = await appNavigator.showBusy(HttpApi.withdrawMediaChat({ chatId: chat.id }))
    if (!isCurrent()) return
    if (reply.code !== 0) return showErrorSnackBar(reply.msg)
    // For every screen that shows the post, this one among them.
    eventBus.fire(new NewWithdrawChatEvent([chat.id]))
    await MediaCache.withdrawChats([chat.id])
  }

  markWithdrawn(chatIds: string[]) {
    const rows = this.chats.filter(({ chat }) => chatIds.includes(chat.id))
    for (const { chat } of rows) chat.chatType = ChatType.Withdraw
    if (rows.length) this.#watchers.tell()
  }

  applyLike({ objectId, objectType, isLike }: ObjectLikeEvent) {
    const { media } = this
    const step = isLike ? 1 : -1
    if (objectType === ObjectType.MediaChat) {
      const row = this.chats.find(({ chat }) => chat.id === objectId)
      if (!row) return
      row.chat.likeCount += step
    } else if (objectId !== media.id) return
    else if (objectType === ObjectType.Media) media.setLike(SimpleUser.fromUser(account.loginUser!), isLike)
    else if (objectType === ObjectType.MediaAudio) media.audioLikeCount += step
    else if (objectType === ObjectType.MediaContent) media.contentLikeCount += step
    this.#watchers.tell()
  }

  applyPermission({ mediaId, permissionType }: UpdateMediaPermissionEvent) {
    if (mediaId !== this.media.id) return
    this.media.permissionType = permissionType
    this.#watchers.tell()
  }

  /** Somebody has a new name or picture. */
  applyUser(changed: User) {
    const { media } = this
    const writers = this.chats.flatMap(({ chat }) => [chat.sender, chat.chatUser])
    if (![media.user, ...media.likeUsers, ...writers].some(user => user?.id === changed.id)) return
    const renewed = (user: SimpleUser) => (user.id === changed.id ? SimpleUser.fromUser(changed) : user)
    media.user = renewed(media.user)
    media.likeUsers = media.likeUsers.map(renewed)
    for (const { chat } of this.chats) {
      chat.sender &&= renewed(chat.sender)
      chat.chatUser &&= renewed(chat.chatUser)
    }
    this.#watchers.tell()
  }

  /** What former friends wrote is seen only under the user's own posts. */
  hideCommentsOf(userIds: string[]) {
    if (this.media.user.isLoginUser) return
    for (const id of userIds) this.#hiddenSenderIds.add(id)
    this.#setRows(this.chats)
  }

  #setRows(rows: ChatRow[]) {
    for (const { chat } of rows)
      if (this.#hiddenSenderIds.has(chat.sender?.id ?? '')) this.#hiddenChatIds.add(chat.id)
    this.chats = rows.filter(({ chat }) => !this.#hiddenChatIds.has(chat.id))
    this.media.chats = this.chats.map(({ chat }) => chat)
    this.#watchers.tell()
  }
}

/** Keeps a screen's posts up to date with likes, withdrawals, names and visibility, for as long as it lives. */
export function hearPostEvents(screen: AnyPageState, posts: () => PostState[]) {
  const findFailed = (since?: number) => posts().forEach(post => void post.findFailed(since))
  screen.listen(NewPushChatEvent, () => findFailed(nowInSeconds() - longestDelay))
  screen.endWith(hearReturn(() => findFailed()))
  screen.listen(ObjectLikeEvent, event => posts().forEach(post => post.applyLike(event)))
  screen.listen(NewWithdrawChatEvent, ({ chatIds }) => posts().forEach(post => post.markWithdrawn(chatIds)))
  screen.listen(UpdateUserInfoEvent, ({ user }) => posts().forEach(post => post.applyUser(user)))
  screen.listen(UpdateMediaPermissionEvent, event => posts().forEach(post => post.applyPermission(event)))
}
