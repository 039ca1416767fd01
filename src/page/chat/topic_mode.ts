import { SessionTopicCache } from '../../cache/session_topic_cache'
import { SessionTopicEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { SessionType } from '../../model/enum/enums'
import type { Session } from '../../model/session'
import { appNavigator } from '../../navigation/navigator'
import { type AnyPageState, state } from '../../navigation/page_state'
import { HttpApi } from '../../net/http_api'
import { FailureCode } from '../../net/response/failure_code'
import { showErrorSnackBar, showToast } from '../../utils/message'
import { runBusy } from '../../utils/run_busy'

/** Whether a voice topic is running in a conversation, as the server or the store has said last. */
export class TopicMode {
  @state accessor isOn = false
  isAsking = false

  constructor(
    private readonly screen: AnyPageState,
    readonly session: Session,
  ) {
    screen.listen(SessionTopicEvent, () => void this.#askStore())
  }

  redraw() {
    this.screen.redraw()
  }

  /** Asks the server, and opens the topic if one is running. True when it has answered. */
  async check(): Promise<boolean> {
    const { screen, session } = this
    const { sessionId, sessionType } = session
    const reply = await HttpApi.checkSessionTopicMode({ sessionId, sessionType })
    if (reply.code !== 0 || !screen.mounted) return false
    const { isOnTopicMode, topic } = reply
    if (isOnTopicMode && topic && screen.isInFront)
      void appNavigator.push('/topicPlayer', { session, topicId: topic.id })
    this.isOn = isOnTopicMode
    if (topic) await SessionTopicCache.insertSessionTopic(topic)
    return true
  }

  /** A tap on the topic's bar. */
  async join() {
    const hasAnswered = await runBusy(this as TopicMode, 'isAsking', () => this.check())
    if (hasAnswered && !this.isOn) showToast('话题模式已关闭')
  }

  /** Starts a topic, whose player takes the place of the dialog that has asked. After a refusal that stays. */
  async start(dialog: AnyPageState) {
    const { screen, session } = this
    const { sessionId, sessionType } = session
    const reply = await HttpApi.startSessionTopic({ sessionId, sessionType })
    if (!screen.mounted) return
    if (reply.code !== 0) {
      if (dialog.mounted) showErrorSnackBar(reply.msg)
      if (reply.code === FailureCode.TopicAlreadyRunning) await this.check()
      return
    }
    const { topic } = reply
    this.isOn = true
    void appNavigator.leaveFor(dialog, '/topicPlayer', { session, topicId: topic.id })
    await SessionTopicCache.insertSessionTopic(topic)
  }

  async #askStore() {
    const { sessionId, sessionType, chatUser } = this.session
    const [one, other] =
      sessionType === SessionType.User ? [account.loginUserId, chatUser?.id ?? ''] : [sessionId, '']
    this.isOn = await SessionTopicCache.isSessionTopicMode(one, other, sessionType)
  }
}
