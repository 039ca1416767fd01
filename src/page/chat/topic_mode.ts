import { whenOnlineAgain } from '../../answers/when_online'
import { SessionTopicCache } from '../../cache/conversations/session_topic_cache'
import { SessionTopicEvent } from '../../eventbus/events'
import { isRecording } from '../../manager/sound/silence'
import { account } from '../../model/account'
import { SessionType } from '../../model/enum/enums'
import type { Session } from '../../model/session'
import type { Topic } from '../../model/topic'
import { appNavigator } from '../../navigation/navigator'
import { type AnyPageState, state } from '../../navigation/page_state'
import { HttpApi } from '../../net/http_api'
import { FailureCode, isUnanswered } from '../../net/response/failure_code'
import { showErrorSnackBar, showToast } from '../../utils/message'
import { runBusy } from '../../utils/run_busy'

/** Whether a voice topic is running in a conversation, as the server or the store has said last. */
export class TopicMode {
  @state accessor isOn = false
  isAsking = false
  /** Counts the pushed news of topics, which a reply that was on its way doesn't know. */
  #news = 0
  /** The topic that was running when the server told of it last. */
  #runningId = ''
  readonly #askLater = whenOnlineAgain(() => this.screen.mounted && this.askServer())

  constructor(
    private readonly screen: AnyPageState,
    readonly session: Session,
  ) {
    screen.listen(SessionTopicEvent, ({ topic }) => {
      this.#news++
      void this.#hearNews(topic)
    })
  }

  redraw() {
    this.screen.redraw()
  }

  /** Asks the server, and else the store. Gives the topic that is running, if any, once the server has answered. */
  async askServer(): Promise<{ running: Topic | undefined } | undefined> {
    const { sessionId, sessionType } = this.session
    const news = this.#news
    const reply = await HttpApi.checkSessionTopicMode({ sessionId, sessionType })
    if (!this.screen.mounted) return undefined
    if (news !== this.#news) return this.askServer()
    if (reply.code !== 0) {
      if (isUnanswered(reply)) this.#askLater()
      // What it has told of is known better than what is stored.
      if (!this.#runningId) this.isOn = await this.#isOnInStore()
      return undefined
    }
    const { isOnTopicMode, topic } = reply
    this.#setOn(isOnTopicMode, topic?.id)
    if (topic) await SessionTopicCache.insertSessionTopic(topic)
    return { running: isOnTopicMode ? topic : undefined }
  }

  /** Opens the topic if one is running. True when the server has answered. */
  async check(): Promise<boolean> {
    const { screen, session } = this
    const answer = await this.askServer()
    // Who speaks already isn't interrupted: the bar leads there, too.
    if (answer?.running && screen.isInFront && !isRecording())
      void appNavigator.push('/topicPlayer', { session, topicId: answer.running.id })
    return answer !== undefined
  }

  /** A tap on the topic's bar. */
  async join() {
    const hasAnswered = await runBusy(this as TopicMode, 'isAsking', () =>
      appNavigator.showBusy(this.check()),
    )
    if (hasAnswered && !this.isOn) showToast('话题模式已关闭')
  }

  /**
   * Starts a topic, whose player takes the place of the dialog that has asked. If somebody was quicker, it is theirs.
   * After a refusal the dialog stays.
   */
  async start(dialog: AnyPageState) {
    const { screen, session } = this
    const { sessionId, sessionType } = session
    const news = this.#news
    const reply = await HttpApi.startSessionTopic({ sessionId, sessionType })
    if (!screen.mounted) return
    const isRunning = reply.code === FailureCode.TopicAlreadyRunning
    if (dialog.mounted && reply.code !== 0) (isRunning ? showToast : showErrorSnackBar)(reply.msg)
    const topic = reply.code === 0 ? reply.topic : isRunning && (await this.askServer())?.running
    if (!topic) return
    void appNavigator.leaveFor(dialog, '/topicPlayer', { session, topicId: topic.id })
    if (reply.code !== 0) return
    this.#setOn(true, topic.id)
    await SessionTopicCache.insertSessionTopic(topic)
    // It may have been ended already.
    if (news !== this.#news) await this.askServer()
  }

  #setOn(isOn: boolean, runningId = '') {
    this.isOn = isOn
    this.#runningId = isOn ? runningId : ''
  }

  /** The end of the last topic may be told only after the next has begun, and the store keeps one of them. */
  async #hearNews({ id }: Topic) {
    const isOn = await this.#isOnInStore()
    if (!isOn && this.#runningId && this.#runningId !== id) await this.askServer()
    else this.#setOn(isOn, this.#runningId)
  }

  #isOnInStore(): Promise<boolean> {
    const { sessionId, sessionType, chatUser } = this.session
    const [one, other] =
      sessionType === SessionType.User ? [account.loginUserId, chatUser?.id ?? ''] : [sessionId, '']
    return SessionTopicCache.isSessionTopicMode(one, other, sessionType)
  }
}
