import type { AIStandInSettingQuestion } from '../../../model/ai_stand_in'

/** What the user answers in one category of the questionnaire. */
export class CategoryAnswer {
  /** Options, in the order in which they were chosen. */
  chosen: string[]
  /** What stands in the field. */
  text: string
  /** The free text that is sent: an earlier answer, or one that has passed the server's check. */
  accepted: string
  /** Of the latest check. */
  requestId = ''

  constructor(
    readonly category: AIStandInSettingQuestion,
    earlier: string[] = [],
  ) {
    const isOption = (text: string) => category.option.includes(text)
    this.chosen = earlier.filter(isOption)
    // Without a field it's an option that the server has renamed or taken back.
    const own = category.manualInput ? earlier.findLast(text => !isOption(text)) : undefined
    this.text = this.accepted = own ?? ''
  }

  get key(): string {
    return this.category.key
  }

  /** Why the user can't go on with it; empty when he can. */
  get objection(): string {
    const { key, option, maxNum, manualInput, forceInput } = this.category
    const count = this.chosen.length + (this.text ? 1 : 0)
    if (!count && forceInput) return manualInput ? `请选择或填写${key}` : `请选择${key}`
    if (this.text && option.includes(this.text)) return `当前选项中已经包含「${this.text}」`
    return count > maxNum ? `最多选择${maxNum}项` : ''
  }

  /** What is sent. */
  get given(): string[] {
    return [...this.chosen, this.accepted].filter(Boolean)
  }

  toggle(option: string) {
    const others = this.chosen.filter(chosen => chosen !== option)
    this.chosen = others.length < this.chosen.length ? others : [...others, option]
  }
}

/** The answers as a request carries them. */
export function bodyOf(answers: CategoryAnswer[]) {
  const texts = (field: 'accepted' | 'requestId') =>
    new Map(answers.filter(answer => answer[field]).map(answer => [answer.key, answer[field]]))
  return {
    selectSetting: new Map(answers.map(({ key, chosen }) => [key, chosen])),
    inputSetting: texts('accepted'),
    inputSettingRequestIds: texts('requestId'),
  }
}
