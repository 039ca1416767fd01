import { SessionTopicCache } from '../../../../cache/session_topic_cache'
import { eventBus } from '../../../../eventbus/event_bus'
import { NewSessionTopicChatsEvent, SessionTopicEvent } from '../../../../eventbus/events'
import { newMessage } from '../../../../manager/sending'
import { account } from '../../../../model/account'
import type { Chat } from '../../../../model/chat'
import { ChatType } from '../../../../model/enum/chat_type'
import { SessionType } from '../../../../model/enum/enums'
import { mentionsIn } from '../../../../model/mentions'
import type { Session } from '../../../../model/session'
import type { Topic } from '../../../../model/topic'
import type { Voice } from '../../../../model/voice'
import { appNavigator } from '../../../../navigation/navigator'
import { PageState, state, stateWith } from '../../../../navigation/page_state'
import { HttpApi } from '../../../../net/http_api'
import { HttpErrorResponse, Network } from '../../../../net/network'
import type { BaseResponse } from '../../../../net/response/base_response'
import type { CheckTopicModeResponse } from '../../../../net/response/chat_responses'
import { FailureCode } from '../../../../net/response/failure_code'
import { showErrorSnackBar, showSnackBar } from '../../../../utils/message'
import { BottomMenuAction, showBottomMenu } from '../../../../widget/dialogs/bottom_menu'
import { confirmDialog } from '../../../../widget/dialogs/confirm_dialog'
import { byScore } from '../../../../widget/lists/page_sources'
import { PagedList } from '../../../../widget/lists/paged_list'
import { Player, slideTime } from '../../../../widget/player/player'
import { showSendAudioDialog } from '../../../../widget/player/send_audio_dialog'
import { writeVoiceTo } from '../../conversation_draft'
import { topicChanges } from './topic_marks'
import { type TopicGroup, topicGroupOf } from './topic_runs'

const purpleBubble = ['var(--purple)', 'var(--purple-light)']

/** A topic played hands-free from its first voice on. Its voices come from the server, never from the store. */
export class TopicPlayerPageState extends PageState<{ session: Session; topicId: string }> {
  player!: Player<TopicGroup>
  chats!: PagedList<Chat>
  @stateWith(topicChanges) accessor topic: Topic | undefined
  @state accessor isOnTopicMode = true
  @state accessor showRecord = false
  /** A voice has been announced since the last page was asked for. */
  #hasNews = false

  get isGroup(): boolean {
    return this.args.session.sessionType === SessionType.Group
  }

  /** Voices are on their way, or may still be spoken. After a failure the user is offered another try instead. */
  get isWaiting(): boolean {
    const { failure, noMoreData } = this.chats
    return this.isOnTopicMode && (noMoreData || !failure)
  }

  /** What every request names the topic by. */
  get #address() {
    const { session, topicId } = this.args
    return { sessionId: session.sessionId, sessionType: session.sessionType, topicId }
  }

  override initState() {
    this.player = new Player<TopicGroup>(
      this,
      { load: () => this.loadMore() },
      { opensPaused: true, staysAtMissingVoice: true, movesWhilePaused: true, resumesWhereHeard: true },
    )
    this.player.enter(topicGroupOf([]))
    this.chats = new PagedList(this, {
      source: byScore(
        async lastScore => {
          const request = { ...this.#address, lastScore, isPrevious: false }
          // Together, since who started the topic stands above its first voice, and would push that down later.
          const [reply] = await Promise.all([HttpApi.getSessionTopicChats(request), this.#learnTopic()])
          return reply
        },
        ({ chats }) => chats,
      ),
      idOf: ({ id }) => id,
      onPage: () => this.player.update(topicGroupOf(this.chats.items)),
      asksPastEnd: true,
    })
    this.listen(NewSessionTopicChatsEvent, () => {
      this.#hasNews = true
      void this.#catchUp()
    })
    this.listen(SessionTopicEvent, ({ topic }) => {
      if (topic.id === this.args.topicId && topic.isOver) this.#didEnd()
    })
    this.setTimer(slideTime, () => void this.#loadPage())
  }

  /** The list or the player is near the end of what is loaded. */
  async loadMore() {
    if (!this.chats.noMoreData) await this.#loadPage()
  }

  toggleRecord() {
    if (!this.isOnTopicMode) return showErrorSnackBar('话题已经结束，不支持再发送语音')
    this.showRecord = !this.showRecord
    if (this.showRecord) this.player.pauseAfterItem()
  }

  async writeVoice() {
    if (!this.isOnTopicMode) return showErrorSnackBar('话题已经结束，不支持再发送AI语音')
    this.player.pauseAfterItem()
    await writeVoiceTo(this.args.session, voice => this.addSessionTopicAIAudioChat(voice))
  }

  /** Answers whether it was sent. The voice reaches the list as everybody's does: by the push that announces it. */
  async addSessionTopicAIAudioChat({ audio, fields, atUsers }: Voice): Promise<boolean> {
    if (!Network.isNetworkAvailable()) {
      showErrorSnackBar(HttpErrorResponse.network.msg)
      return false
    }
    void showSendAudioDialog(this, newMessage(this.args.session, ChatType.Audio, { audio }), purpleBubble)
    const mentions = mentionsIn(atUsers, audio.asrContent)
    const reply = await HttpApi.addSessionTopicAIChat({ ...this.#address, ...fields, atUsers: mentions })
    if (reply.code !== 0) this.#tellRefusal(reply)
    return reply.code === 0
  }

  async showMenu() {
    const { StopTopic, EditTopicPermissionType } = BottomMenuAction
    const action = await showBottomMenu(this.isGroup ? [StopTopic, EditTopicPermissionType] : [StopTopic])
    if (action === EditTopicPermissionType) await this.editPermission()
    if (action !== StopTopic) return
    if (!this.isOnTopicMode) return showErrorSnackBar('话题模式已关闭，不可重复关闭')
    await confirmDialog('确定关闭当前话题？', {
      confirmText: '关闭',
      action: () => this.stopTopic().then(() => true),
    })
  }

  async editPermission() {
    const check = this.topic ? undefined : await this.#checkTopicMode()
    if (check?.code) return showErrorSnackBar(check.msg)
    if (!this.topic || !this.isInFront) return
    const edited = await appNavigator.push('/editTopicPermission', { topic: this.topic })
    if (edited) this.topic = edited
  }

  async stopTopic() {
    const isSameAccount = account.watch()
    const { sessionId, sessionType } = this.args.session
    const reply = await HttpApi.stopSessionTopic({ sessionId, sessionType })
    if (!isSameAccount()) return
    if (reply.code !== 0) return this.#tellRefusal(reply)
    const { topic } = reply
    showSnackBar('话题已关闭', { iconData: 'done' })
    await SessionTopicCache.insertSessionTopic(topic)
    // For this screen, and for the conversation beneath it.
    eventBus.fire(new SessionTopicEvent(topic))
  }

  #tellRefusal({ code, msg }: BaseResponse) {
    showErrorSnackBar(msg)
    // Of a topic that has run out by itself nobody has told.
    if (code === FailureCode.TopicOver) void this.#checkTopicMode()
  }

  /** Asked again with each page until it's known. The voices can be played without it. */
  #learnTopic() {
    return new Promise<void>(resolve => {
      if (this.topic) resolve()
      else void this.#checkTopicMode().finally(resolve)
    })
  }

  async #checkTopicMode() {
    const reply = await HttpApi.checkTopicMode(this.#address)
    if (reply.code === 0 && this.mounted) await this.#takeTopic(reply)
    return reply
  }

  async #takeTopic({ topic, isOnTopicMode }: CheckTopicModeResponse) {
    this.topic = topic
    // The push of its end may have overtaken the reply.
    if (!this.isOnTopicMode) return
    // The store holds one topic a conversation: an old one that is listened to must not replace one that runs.
    if (!isOnTopicMode) this.#didEnd()
    else if (topic) await SessionTopicCache.insertSessionTopic(topic)
  }

  #didEnd() {
    this.isOnTopicMode = false
    this.showRecord = false
  }

  async #loadPage() {
    if (this.chats.isLoading || !this.mounted) return
    this.#hasNews = false
    await this.chats.loadMore()
    await this.#catchUp()
  }

  /** Before the last page, paging will come to the new voices. */
  async #catchUp() {
    if (this.#hasNews && (this.chats.noMoreData || this.chats.failure)) await this.#loadPage()
  }
}
