import { SessionType } from '../../../../model/enum/enums'
import { appNavigator } from '../../../../navigation/navigator'
import { page } from '../../../../navigation/page_state'
import { routeKinds } from '../../../../navigation/route_kinds'
import { QuestionState } from '../../../../widget/dialogs/question_state'
import type { TopicMode } from '../../topic_mode'
import { TopicMark } from './topic_marks'
import styles from './topics.module.css'

class StartTopicDialogState extends QuestionState<{ topicMode: TopicMode }> {
  confirm() {
    return this.run(() => this.args.topicMode.start(this))
  }
}

const StartTopicDialog = page(StartTopicDialogState, ({ state }) => {
  const { topicMode } = state.args
  return (
    <div class={styles.start} role="dialog" aria-label="开启话题模式">
      <TopicMark size={40} iconWidth={20} strokeWidth={3} />
      <p>
        {topicMode.session.sessionType === SessionType.Group
          ? '在话题模式下，当前群聊只可发送和接收语音消息。24小时后话题模式将自动关闭。'
          : '在话题模式下，双方只可发送和接收语音消息。24小时后话题模式将自动关闭。'}
      </p>
      <div class={styles.choices}>
        <button disabled={state.isBusy} onClick={() => state.pop()}>
          取消
        </button>
        <button aria-busy={state.isBusy} onClick={() => void state.confirm()}>
          开启
        </button>
      </div>
    </div>
  )
})

const kind = { ...routeKinds.instantDialog, barrier: 0x1a000000 }

/** Says what a topic is, before one is started. */
export const showStartTopicDialog = (topicMode: TopicMode) =>
  appNavigator.show(StartTopicDialog, { topicMode }, kind)
