import { noteCopies, say } from '../../../../answers/say'
import { hearReturn } from '../../../../answers/when_online'
import { SessionTopicCache } from '../../../../cache/conversations/session_topic_cache'
import { eventBus } from '../../../../eventbus/event_bus'
import { NewSessionTopicChatsEvent, SessionTopicEvent } from '../../../../eventbus/events'
import { inTurn } from '../../../../manager/messages/deliveries'
import { addAIAudioChat } from '../../../../manager/messages/send_chat'
import { newMessage } from '../../../../manager/messages/sending'
import { isRecording } from '../../../../manager/sound/silence'
import { account } from '../../../../model/account'
import type { Chat } from '../../../../model/chat'
import { ChatType } from '../../../../model/enum/chat_type'
import { SessionType } from '../../../../model/enum/enums'
import { changed } from '../../../../model/json'
import { mentionsIn } from '../../../../model/mentions'
import type { Session } from '../../../../model/session'
import type { Topic } from '../../../../model/topic'
import type { Voice } from '../../../../model/voice'
import { appNavigator } from '../../../../navigation/navigator'
import { PageState, state, stateWith } from '../../../../navigation/page_state'
import { HttpApi } from '../../../../net/http_api'
import { HttpErrorResponse, Network } from '../../../../net/network'
import { BaseResponse } from '../../../../net/response/base_response'
import type { CheckTopicModeResponse } from '../../../../net/response/chat_responses'
import { FailureCode, isUnsure } from '../../../../net/response/failure_code'
import { showErrorSnackBar, showSnackBar, showToast } from '../../../../utils/message'
import { BottomMenuAction, showBottomMenu } from '../../../../widget/dialogs/bottom_menu'
import { confirmDialog } from '../../../../widget/dialogs/confirm_dialog'
import { byScore, firstPages } from '../../../../widget/lists/page_sources'
import { PagedList } from '../../../../widget/lists/paged_list'
import { Player, slideTime } from '../../../../widget/player/player'
import { showSendAudioDialog } from '../../../../widget/player/send_audio_dialog'
import { draftOf, writeVoiceTo } from '../../conversation_draft'
import { topicChanges } from './topic_marks'
import { type TopicGroup, topicGroupOf } from './topic_runs'

/** Who has left a group, or whose group is over, hears only its public topics. */
const isShutOut = ({ code }: BaseResponse) =>
  code === FailureCode.ChatGroupGone || code === FailureCode.ChatGroupLeft

const purpleBubble = ['var(--purple)', 'var(--purple-light)']

/** A topic played hands-free from its first voice on. Its voices come from the server, never from the store. */
export class TopicPlayerPageState extends PageState<{ session: Session; topicId: string }> {
  player!: Player<TopicGroup>
  chats!: PagedList<Chat>
  @stateWith(topicChanges) accessor topic: Topic | undefined
  @state accessor isOnTopicMode = true
  @state accessor showRecord = false
  /** Since the last page was asked for, a voice has been announced, or the connection has returned. */
  #hasNews = false

  get isGroup(): boolean {
    return this.args.session.sessionType === SessionType.Group
  }

  /** Voices are on their way, or may still be spoken. After a failure the user is offered another try instead. */
  get isWaiting(): boolean {
    return this.isOnTopicMode && !this.chats.failure
  }

  /** Nothing is left to be asked for: a voice that was announced may have failed to come. */
  get isComplete(): boolean {
    const { noMoreData, failure } = this.chats
    return failure ? isShutOut(failure) : noMoreData
  }

  /** What every request names the topic by. */
  get #address() {
    const { session, topicId } = this.args
    return { sessionId: session.sessionId, sessionType: session.sessionType, topicId }
  }

  override initState() {
    const { topicId } = this.args
    this.player = new Player<TopicGroup>(
      this,
      { load: () => this.loadMore() },
      {
        opensPaused: true,
        staysAtMissingVoice: true,
        movesWhilePaused: true,
        resumesWhereHeard: true,
        awaitsMore: () => this.isOnTopicMode,
      },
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
      onPage: chats => {
        this.player.update(topicGroupOf(this.chats.items))
        noteCopies(topicId, chats)
      },
      onFailure: reply => {
        if (!this.isOnTopicMode || !isShutOut(reply)) return
        this.#didEnd()
        showErrorSnackBar(reply.msg)
      },
      asksPastEnd: true,
    })
    const hearNews = () => {
      this.#hasNews = true
      void this.#catchUp()
    }
    this.listen(NewSessionTopicChatsEvent, hearNews)
    // A page may still be on its way that has got lost.
    this.endWith(hearReturn(hearNews))
    this.listen(SessionTopicEvent, ({ topic }) => {
      if (topic.id !== topicId) return
      // Another member may have opened it to everybody, also when it is over.
      if (this.topic) this.topic = changed(this.topic, { isPublic: topic.isPublic })
      if (topic.isOver) this.#didEnd()
    })
    this.setTimer(slideTime, () => void this.#loadPage())
  }

  /** The list or the player is near the end of what is loaded. */
  async loadMore() {
    if (!this.isComplete) await this.#loadPage()
  }

  toggleRecord() {
    if (!this.isOnTopicMode) return showErrorSnackBar('话题已经结束，不支持再发送语音')
    this.showRecord = !this.showRecord
    if (this.showRecord) this.player.pauseAfterItem()
  }

  /** The recorder has begun, or can be used again. */
  didRecord(hasBegun: boolean) {
    if (hasBegun) this.player.pause()
    else if (!this.isOnTopicMode) this.showRecord = false
  }

  async writeVoice() {
    if (!this.isOnTopicMode) return showErrorSnackBar('话题已经结束，不支持再发送AI语音')
    this.player.pauseAfterItem()
    await writeVoiceTo(this.args.session, voice => this.addSessionTopicAIAudioChat(voice))
  }

  /** Sends a recording. No list holds one that fails, so it waits in the composer for another try. */
  async speak(recording: Voice) {
    const draft = draftOf(this.args.session)
    await draft.sendVoiceOrKeep(recording, voice => this.addSessionTopicAIAudioChat(voice))
  }

  /** Answers whether it was sent. The voice reaches the list as everybody's does: by the push that announces it. */
  async addSessionTopicAIAudioChat(voice: Voice): Promise<boolean> {
    const { session } = this.args
    const { audio, fields, atUsers } = voice
    if (!Network.isNetworkAvailable()) {
      showErrorSnackBar(HttpErrorResponse.network.msg)
      return false
    }
    void showSendAudioDialog(this, newMessage(session, ChatType.Audio, { audio }), purpleBubble)
    const mentions = mentionsIn(atUsers, audio.asrContent)
    const request = { ...this.#address, ...fields, atUsers: mentions }
    // From here on, however long the topic is, and also when the player has gone.
    const { rest } = this.chats
    const reply = await say(
      { place: request.topicId, audio, draft: draftOf(session), take: () => {} },
      () => HttpApi.addSessionTopicAIChat(request),
      async () => {
        const page = await firstPages(Infinity, rest)()
        return page instanceof BaseResponse ? page : { code: 0 as const, chats: page.items }
      },
      ({ chats }) => chats,
      attempt => inTurn(session, attempt),
    )
    if (reply?.code === FailureCode.TopicOver) {
      void this.#checkTopicMode()
      // Somebody has ended the topic while this was being said.
      return addAIAudioChat(session, voice, () => showToast('话题模式已关闭，语音已转到聊天中'))
    }
    if (reply && reply.code !== 0) showErrorSnackBar(reply.msg)
    return reply?.code === 0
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
    // Somebody else may have been quicker, or it has run out.
    const mayBeOver = reply.code === FailureCode.TopicOver || isUnsure(reply)
    const present = mayBeOver ? await HttpApi.checkTopicMode(this.#address) : reply
    if (!isSameAccount()) return
    const topic = present.code === 0 ? present.topic : undefined
    if (!topic?.isOver) return showErrorSnackBar(reply.msg)
    showSnackBar('话题已关闭', { iconData: 'done' })
    // The push has told of it, and perhaps already of the next one.
    if (!this.isOnTopicMode) return
    await SessionTopicCache.insertSessionTopic(topic)
    // For this screen, and for the conversation beneath it.
    eventBus.fire(new SessionTopicEvent(topic))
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
    // It would vanish under the finger of somebody who speaks.
    this.showRecord &&= isRecording()
    this.player.wake()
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
