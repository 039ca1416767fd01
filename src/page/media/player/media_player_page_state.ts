import { eventBus } from '../../../eventbus/event_bus'
import { ChatEvent, DeleteMediaEvent, NewWithdrawChatEvent } from '../../../eventbus/events'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import type { Chat, Media } from '../../../model/chat'
import { ChatDataState } from '../../../model/chat_data'
import type { Voice } from '../../../model/voice'
import { appNavigator } from '../../../navigation/navigator'
import { HttpErrorResponse } from '../../../net/network'
import { showErrorSnackBar } from '../../../utils/message'
import { clearActionButton } from '../../../widget/audio/audio_chat_button'
import { draftFor } from '../../../widget/chat/speech_draft'
import { DarkPageState } from '../../../widget/dark_page_state'
import { Player, slideTime, type Direction } from '../../../widget/player/player'
import { showSendAudioDialog } from '../../../widget/player/send_audio_dialog'
import { showSendActionDialog } from '../action_dialogs'
import { showPostMenu } from '../post_menu'
import { hearPostEvents, sendingComment, sendVoiceComment } from '../post_state'
import { PostComments } from './post_comments'
import { type PostGroup, postGroupOf } from './post_items'
import { newer, older, PostWindow } from './post_window'

const pageSize = 5

/** The feed, or one user's posts, played hands-free from one of them on towards the older ones. */
export class MediaPlayerPageState extends DarkPageState<{ media: Media; isFromFriend: boolean }> {
  player!: Player<PostGroup>
  /** Of the post on screen. */
  comments: PostComments | undefined
  #window!: PostWindow
  #stopWatchingPost = () => {}

  /** The post on screen. */
  get media(): Media {
    return this.player.group?.media ?? this.args.media
  }

  override initState() {
    super.initState()
    AudioPlayerManager.stop()
    const { media, isFromFriend } = this.args
    const range = { medias: [media], isFromFriend, isLoadAllLatestData: false, isLoadAllPreviousData: false }
    this.#window = new PostWindow(range, pageSize, () => this.redraw())
    this.player = new Player<PostGroup>(
      this,
      {
        neighbour: (group, step) => this.#neighbour(group, step),
        load: (group, step) => Promise.all([this.#loadBeyond(group, step), this.#loadCommentsIfThrough()]),
        didEnter: group => this.#didEnter(group),
      },
      { pausesAtEnd: true },
    )
    hearPostEvents(this, () => this.#window.posts)
    this.listen(NewWithdrawChatEvent, ({ chatIds }) => this.comments?.remove(chatIds))
    this.listen(DeleteMediaEvent, ({ mediaId }) => this.#drop(mediaId))
    this.setTimer(slideTime, () => this.player.enter(postGroupOf(this.#window.posts[0]!.media)))
  }

  override didPopNext() {
    super.didPopNext()
    // Somebody may have got a remark meanwhile.
    this.#regroup()
  }

  canSkip(step: Direction): boolean {
    return !!this.player.group && this.#window.goesOn(this.media.id, step)
  }

  async toList() {
    const media = await appNavigator.push('/mediaPlayerList', { media: this.media, ...this.#window.range })
    if (media) void appNavigator.pushReplacement(this, '/mediaPlayer', { ...this.args, media })
  }

  /** Lets the user like, collect and comment. The player stays paused afterwards. */
  async showSendActionWidget() {
    const { media } = this
    this.player.pause()
    const result = await showSendActionDialog(media.id, voice => this.addMediaAIAudioChat(media, voice))
    if (result === 'more') await showPostMenu(media, { canDelete: false })
    clearActionButton()
  }

  /** Answers whether the server has taken it. */
  async addMediaAIAudioChat(media: Media, voice: Voice): Promise<boolean> {
    const row = sendingComment(media, voice)
    void showSendAudioDialog(this, row)
    const take = (chat: Chat) => {
      // The server lists it first, where no further page would bring it.
      if (this.comments?.mediaId === media.id) this.comments.add(chat)
    }
    const reply = await sendVoiceComment(media, voice, { draft: draftFor('post', media.id), take })
    if (!reply) return false
    if (reply.code === 0) return true
    row.state = ChatDataState.Failed
    eventBus.fire(new ChatEvent(row.chat.id, row))
    const isOffline = reply.code === HttpErrorResponse.network.code
    showErrorSnackBar(isOffline ? '似乎与网络断开了，发送语音评论失败' : reply.msg)
    return false
  }

  #didEnter(group: PostGroup) {
    const { id } = group.media
    this.#stopWatchingPost()
    this.#stopWatchingPost = this.#window.find(id)!.watch(() => this.#regroup())
    this.comments = new PostComments(id, () => this.#regroup())
    void this.comments.loadMore()
    void this.#loadBeyond(group, newer)
    void this.#loadBeyond(group, older)
  }

  #regroup() {
    if (this.mounted && this.comments) this.player.update(postGroupOf(this.media, this.comments.chats))
  }

  #neighbour({ media }: PostGroup, step: Direction) {
    const post = this.#window.find(media.id, step)
    return post && postGroupOf(post.media)
  }

  async #loadBeyond({ media }: PostGroup, step: Direction) {
    if (!this.#window.find(media.id, step)) await this.#window.load(step)
  }

  /** A post isn't over while it has comments to come. A whole page of them may have been withdrawn. */
  async #loadCommentsIfThrough() {
    const { player, comments } = this
    const isThrough = () => this.mounted && player.hasEnded && player.item === player.items.at(-1)
    while (isThrough()) if (!(await comments?.loadMore())) return
  }

  /** A deleted post gives way to the one beside it; the only one takes the player along. */
  #drop(mediaId: string) {
    const { group } = this.player
    if (mediaId === this.media.id) {
      const next = group && (this.#neighbour(group, older) ?? this.#neighbour(group, newer))
      if (!next) return this.pop()
      this.#window.remove(mediaId)
      return this.player.enter(next)
    }
    this.#window.remove(mediaId)
    this.redraw()
  }
}
