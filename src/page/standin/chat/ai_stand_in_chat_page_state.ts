import { silently } from '../../../answers/look_up'
import { say } from '../../../answers/say'
import { eventBus } from '../../../eventbus/event_bus'
import {
  AIStandInChatAutoReplyResultEvent,
  AIStandInFriendlinessResultEvent,
  AIStandInSessionLeftEvent,
  AIStandInSettingMatchResultEvent,
  AudioStateChangeEvent,
} from '../../../eventbus/events'
import { AudioPlayerManager } from '../../../manager/sound/audio_player_manager'
import { mayBeginSound } from '../../../manager/sound/silence'
import { account } from '../../../model/account'
import type { AIStandInChat } from '../../../model/ai_stand_in'
import type { Audio } from '../../../model/audio'
import type { AIStandInChatAutoReplyResult } from '../../../model/job_result'
import type { Voice } from '../../../model/voice'
import { appNavigator } from '../../../navigation/navigator'
import { state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { FailureCode } from '../../../net/response/failure_code'
import type {
  GetAIStandInSessionResponse,
  IsSetAIStandInSettingResponse,
} from '../../../net/response/stand_in_responses'
import { showErrorSnackBar, showToast } from '../../../utils/message'
import { voicePlayId } from '../../../widget/chat/chat_kinds'
import type { EndListHandle } from '../../../widget/chat/end_list'
import { draftFor } from '../../../widget/chat/speech_draft'
import { DarkPageState } from '../../../widget/dark_page_state'
import { Talk } from './talk'

/** In milliseconds: by then the bubble that is to play has been drawn. */
const playDelay = 250

export class AIStandInChatPageState extends DarkPageState<ArgsOf<'/ai_stand_in_chat'>> {
  /** Nothing until the session is loaded. */
  @state accessor talk: Talk | undefined = undefined
  aiStandInName = ''
  selectedImageLarge = ''
  descAudio: Audio | undefined
  @state accessor isExpanded = false
  @state accessor isAutoPlay = true
  readonly list: EndListHandle = {}
  readonly #earlyAnswers: AIStandInChatAutoReplyResult[] = []
  #playTimer: ReturnType<typeof setTimeout> | undefined
  #isCovered = false

  override initState() {
    super.initState()
    this.listen(AIStandInChatAutoReplyResultEvent, ({ result }) => this.#takeAnswer(result))
    this.listen(AIStandInSettingMatchResultEvent, ({ result }) => {
      if (this.talk) this.talk.session.settingMatchResult = result.settingMatchResult
    })
    this.listen(AIStandInFriendlinessResultEvent, ({ result }) => {
      if (this.talk) this.talk.session.friendlinessResult = result.friendlinessResult
    })
    // The history opens the live session once more.
    this.listen(AIStandInSessionLeftEvent, ({ session }) => {
      if (this.talk?.session.id !== session.id) return
      this.talk.session = session
      this.redraw()
    })
    void this.getLatestAIStandInSession()
    void this.checkIsSetAIStandInSetting()
  }

  override didPushNext() {
    super.didPushNext()
    this.#isCovered = true
    clearTimeout(this.#playTimer)
  }

  override didPopNext() {
    super.didPopNext()
    this.#isCovered = false
    // The stand-in may have been made on the screen above.
    if (!this.talk) void this.getLatestAIStandInSession()
  }

  override dispose() {
    this.#silence()
    if (this.talk) eventBus.fire(new AIStandInSessionLeftEvent(this.talk.session))
  }

  get draft() {
    return draftFor('stand-in', this.args.chatUser.id)
  }

  /** It shows the latest session, and not one that was asked for. */
  get isLive(): boolean {
    return this.args.sessionId === ''
  }

  /** A link in a conversation names the other person, even where the stand-in is the user's own. */
  get ownerName(): string {
    return ((this.talk?.isOwnStandIn && account.loginUser) || this.args.chatUser).displayName
  }

  getLatestAIStandInSession() {
    const { chatUser, sessionId } = this.args
    const take = ({ name, selectedImageLarge, descAudio, session }: GetAIStandInSessionResponse) => {
      Object.assign(this, { aiStandInName: name, selectedImageLarge, descAudio })
      this.talk = new Talk(session, account.loginUser?.id)
      for (const answer of this.#earlyAnswers.splice(0)) this.#takeAnswer(answer)
      this.#playSoon(this.talk.firstToPlay(descAudio?.id))
    }
    return this.isLive
      ? this.learn(HttpApi.getLatestAIStandInSession, { aiStandInUserId: chatUser.id }, take)
      : this.learn(HttpApi.getAIStandInSession, { sessionId }, take)
  }

  checkIsSetAIStandInSetting() {
    const take = ({ isSet }: IsSetAIStandInSettingResponse) => !isSet && this.#askForStandIn()
    return this.learn(HttpApi.IsSetAIStandInSetting, {}, take, silently)
  }

  /** Answers whether it was sent. */
  async addAIAudioChat({ audio, fields }: Voice): Promise<boolean> {
    const talk = this.talk!
    const sessionId = talk.session.id
    let confirm = talk.beginSend()
    const take = (chat: AIStandInChat) => {
      confirm(chat)
      this.scrollToEnd()
    }
    const reply = await say(
      { place: sessionId, audio, draft: this.draft, take },
      () => {
        // What the stand-in has said until now is no answer to it.
        confirm = talk.beginSend()
        return HttpApi.addAIStandInSessionChat({ sessionId, ...fields })
      },
      () => HttpApi.getAIStandInSession({ sessionId }),
      ({ session }) => session.chats.filter(chat => talk.isAtRight(chat) && !talk.has(chat)),
    )
    if (reply?.code === FailureCode.NoOwnStandIn) this.#askForStandIn()
    else if (reply?.code) showErrorSnackBar(reply.msg)
    return reply?.code === 0
  }

  async manullyEndAIStandInSession() {
    const talk = this.talk!
    const reply = await HttpApi.manullyEndAIStandInSession({ sessionId: talk.session.id })
    if (reply.code !== 0) return showToast(reply.msg)
    talk.endByHand()
    this.redraw()
  }

  toggleAutoPlay() {
    this.isAutoPlay = !this.isAutoPlay
    if (!this.isAutoPlay) this.#silence()
  }

  toHistory() {
    void appNavigator.push('/ai_stand_in_chat_history', { chatUser: this.args.chatUser })
  }

  scrollToEnd() {
    this.list.scrollToEnd?.()
    this.redraw()
  }

  #takeAnswer(answer: AIStandInChatAutoReplyResult) {
    const { chat, isOver } = answer
    if (!this.talk) this.#earlyAnswers.push(answer)
    else if (chat && this.talk.takeAnswer(chat, isOver)) {
      this.scrollToEnd()
      if (!chat.isManually) this.#playSoon(chat.id)
    }
  }

  #playSoon(id: string | undefined) {
    clearTimeout(this.#playTimer)
    if (id === undefined || !this.isAutoPlay || this.#isCovered) return
    this.#playTimer = setTimeout(() => {
      if (mayBeginSound()) eventBus.fire(new AudioStateChangeEvent(voicePlayId(id), true))
    }, playDelay)
  }

  /** Ends what plays, and what is about to. */
  #silence() {
    clearTimeout(this.#playTimer)
    AudioPlayerManager.stop()
  }

  #askForStandIn() {
    const tip = '你还没有创建你的AI分身，创建完成后就可以开始聊天啦~'
    if (this.isInFront) void appNavigator.push('/aiStandInSettingTipDialog', { tip })
  }
}
