import { page, PageState, state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { Question, QuestionsResponse } from '../../../net/response/account_responses'
import { showToast } from '../../../utils/message'
import { Glyph } from '../../../widget/icons/glyph'
import { LoadingView } from '../../../widget/waiting/loading_view'
import styles from './question_page.module.css'
import { SettingFrame } from './setting_frame'

class QuestionPageState extends PageState {
  @state accessor questions: Question[] = []

  override initState() {
    const take = ({ questions }: QuestionsResponse) => (this.questions = questions)
    void this.learn(HttpApi.getQuestions, {}, take, () => showToast('获取常见问题失败'))
  }
}

/** Questions whose answers fold out. Which of them are open is kept by the browser. */
export const QuestionPage = page(QuestionPageState, ({ state }) => (
  <SettingFrame state={state} title="常见问题" look="white">
    {state.questions.length === 0 && (
      <div class={styles.loading}>
        <LoadingView />
      </div>
    )}
    {state.questions.map(({ question, answer }, index) => (
      <details key={index} class={styles.question}>
        <summary>
          <span>{question}</span>
          <Glyph name="chevronDown" size={24} color="var(--ink-half)" />
        </summary>
        <p>{answer}</p>
      </details>
    ))}
  </SettingFrame>
))
