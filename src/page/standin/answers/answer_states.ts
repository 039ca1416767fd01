import { beyondScreen, ResultWait } from '../../../answers/result_wait'
import {
  AIStandInSettingCheckKeyContentResultEvent,
  SetAIStandInSettingsResultEvent,
} from '../../../eventbus/events'
import { changeStandIn, standInChanges } from '../../../manager/account/stand_in_changes'
import { account } from '../../../model/account'
import type { AIStandInSetting } from '../../../model/ai_stand_in'
import { AIStandInSettingCheckKeyContentResult as Verdict } from '../../../model/job_result'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state, stateWith } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { resultOf } from '../job_outcome'
import { bodyOf, CategoryAnswer } from './category_answer'

/** In milliseconds. */
const longestCheck = 60_000
const longestCreation = 120_000

const yes = 'Yes'

/** A screen that shows one category at a time, and lets no free text pass that the server hasn't checked. */
abstract class AnswersState<Args> extends PageState<Args> {
  /** One for each category, once they are loaded. */
  @state accessor answers: CategoryAnswer[] = []
  /** The one that was made of earlier answers. */
  @stateWith(standInChanges) protected accessor standIn: AIStandInSetting | undefined = undefined
  @state accessor isChecking = false
  @state accessor isSubmitting = false
  readonly #check = new ResultWait(this, AIStandInSettingCheckKeyContentResultEvent)

  /** That of the category on screen. */
  abstract get answer(): CategoryAnswer | undefined
  protected abstract refusalOf(text: string, key: string): string
  /** What follows when the answer on screen has passed. */
  protected abstract next(): Promise<void>

  override initState() {
    void this.loadAIStandInSettingQuestions()
  }

  loadAIStandInSettingQuestions() {
    return this.learn(HttpApi.getStandInSettingQuestions, {}, ({ settings, questions }) => {
      this.standIn = settings
      const earlier = settings?.infos
      this.answers = questions.map(category => new CategoryAnswer(category, earlier?.get(category.key)))
    })
  }

  /** The main button. */
  async checkStandInKeyContent() {
    const { answer } = this
    if (!answer || this.isSubmitting) return
    if (answer.objection) return showToast(answer.objection)
    const { text } = answer
    if (!text) {
      answer.accepted = answer.requestId = ''
      this.#check.drop()
      return this.next()
    }
    const verdict = await runBusy(this, 'isChecking', () => this.#askForVerdict(answer, text))
    if (verdict) await this.#takeVerdict(verdict, answer, text)
  }

  async #askForVerdict(answer: CategoryAnswer, content: string): Promise<Verdict | undefined> {
    const outcome = await this.#check.run({
      async request() {
        const { key, requestId } = answer
        const reply = await HttpApi.checkStandInKeyContent({ key, content, requestId })
        if (reply.code === 0 && !reply.cached) answer.requestId = reply.requestId
        return reply
      },
      matches: (verdict, reply) => verdict.requestId === reply.requestId,
      resultIn: ({ cached }) => (cached ? Verdict.of({ result: yes }) : undefined),
      timeout: longestCheck,
      onLate: verdict => void this.#takeVerdict(verdict, answer, content),
    })
    if (outcome.kind === 'refused') showToast(outcome.msg)
    if (outcome.kind === 'timeout') showToast('检测输入内容超时')
    return outcome.kind === 'result' ? outcome.result : undefined
  }

  /** A verdict is about the text that was checked: it says nothing of one that the user has corrected since. */
  async #takeVerdict({ result, error }: Verdict, answer: CategoryAnswer, text: string) {
    if (answer.text !== text) return
    if (result !== yes) return showToast(error || this.refusalOf(text, answer.key))
    answer.accepted = text
    if (answer !== this.answer) return
    // The options could be tapped during the check.
    if (answer.objection) showToast(answer.objection)
    else await this.next()
  }
}

/** The questionnaire from which a stand-in is made. */
export class AIStandInSettingPageState extends AnswersState<void> {
  @state accessor step = 0
  /** Ends by its time-out alone: the server goes on when the user has left, who wants to know how it went. */
  readonly #creation = new ResultWait(beyondScreen, SetAIStandInSettingsResultEvent)

  get answer() {
    return this.answers.at(this.step)
  }

  get isLastStep(): boolean {
    return this.step === this.answers.length - 1
  }

  previous() {
    if (this.step > 0 && !this.isSubmitting) this.#show(this.step - 1)
  }

  protected refusalOf(text: string, key: string) {
    return `您填写的「${text}」不属于${key}`
  }

  protected async next() {
    if (this.isLastStep) await this.setAIStandInSetting()
    else this.#show(this.step + 1)
  }

  async setAIStandInSetting() {
    const request = () => HttpApi.setStandInSetting(bodyOf(this.answers))
    const isSameAccount = account.watch()
    const outcome = await runBusy(this, 'isSubmitting', () =>
      this.#creation.run({ request, timeout: longestCreation }),
    )
    if (!isSameAccount() || !resultOf(outcome, '创建AI分身超时')) return
    showToast('AI分身创建成功')
    void appNavigator.leaveFor(this, '/user_ai_stand_in')
  }

  #show(step: number) {
    const answer = this.answers[step]!
    answer.text = answer.accepted
    this.step = step
  }
}

/** Changes one category of a stand-in that exists. */
export class AIStandInSettingSinglePageState extends AnswersState<ArgsOf<'/ai_stand_in_single_settings'>> {
  get answer() {
    return this.answers.findLast(({ key }) => key === this.args.settingKey)
  }

  get isBusy(): boolean {
    return this.isChecking || this.isSubmitting
  }

  finish() {
    return this.checkStandInKeyContent()
  }

  protected refusalOf(text: string, key: string) {
    return `您填写的「${text}」不适合作为${key}设定呢`
  }

  protected next() {
    return runBusy(this, 'isSubmitting', () => this.set1StandInSetting())
  }

  async set1StandInSetting() {
    const answer = this.answer!
    const { id = '', infos } = this.standIn ?? {}
    const body = bodyOf([answer])
    const changed = new Map(infos).set(answer.key, answer.given)
    const reply = await changeStandIn(id, { infos: changed }, () => HttpApi.set1StandInSetting(body))
    if (!reply) return
    if (reply.code !== 0) return showToast(reply.msg)
    showToast('AI分身修改成功')
    if (this.mounted) this.pop()
  }
}
