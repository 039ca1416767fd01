import { changeLoginUser, saveLoginUser } from '../../../manager/account/login_user'
import type { User } from '../../../model/user'
import { state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { showErrorSnackBar } from '../../../utils/message'
import { EditorState, TextEditorState } from '../../../widget/editor/editor_state'

// The six editors of the profile's fields. Each closes with the user as the server returns him.

interface Args {
  user: User
}

function keepUser({ user }: { user: User }): User {
  saveLoginUser(user)
  return user
}

export class EditNamePageState extends TextEditorState<Args, User> {
  protected get initialText() {
    return this.args.user.name
  }

  async finish() {
    if (this.text)
      await this.send(() => changeLoginUser({ name: this.text }, HttpApi.updateUserName), keepUser)
  }
}

export class EditDescriptionPageState extends TextEditorState<Args, User> {
  protected get initialText() {
    return this.args.user.description
  }

  finish() {
    return this.send(
      () => changeLoginUser({ description: this.text }, HttpApi.updateUserDescription),
      keepUser,
    )
  }
}

const shortestUid = 6

export class EditUIDPageState extends TextEditorState<Args, User> {
  protected get initialText() {
    return this.args.user.uid
  }

  async finish() {
    const uid = this.text
    if (!uid) return showErrorSnackBar('请填写zelmar号')
    if (uid.length < shortestUid) return showErrorSnackBar('ID长度应不小于6位数')
    if (!/^\w+$/.test(uid)) return showErrorSnackBar('ID只能由数字、字母、下划线组成')
    await this.send(() => changeLoginUser({ uid }, HttpApi.updateUserUID), keepUser)
  }
}

/** Of the genders 1, 2 and 3. */
export const genderLabels = ['男', '女', '保密']

export class EditGenderPageState extends EditorState<Args, User> {
  @state accessor gender = 0

  override initState() {
    this.gender = this.args.user.gender
  }

  async finish() {
    const { gender } = this
    if (genderLabels[gender - 1])
      await this.send(() => changeLoginUser({ gender }, HttpApi.updateUserGender), keepUser)
  }
}

const countTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1)
const yearsOffered = 100

export class EditBirthdayPageState extends EditorState<Args, User> {
  /** Newest first. */
  readonly years = countTo(yearsOffered).map(back => new Date().getFullYear() + 1 - back)
  readonly months = countTo(12)
  /** What the wheels were last turned to, each on its own. */
  @state accessor #chosen = { year: 0, month: 0, day: 0 }

  override initState() {
    const date = this.args.user.birthDate ?? new Date()
    this.select({ year: date.getFullYear(), month: date.getMonth() + 1, day: date.getDate() })
  }

  /** A day that the month doesn't have is its last. It comes back with a longer month, as wheels pass short ones. */
  get date() {
    return { ...this.#chosen, day: Math.min(this.#chosen.day, daysIn(this.#chosen)) }
  }

  get days(): number[] {
    return countTo(daysIn(this.#chosen))
  }

  select(change: Partial<typeof this.date>) {
    this.#chosen = { ...this.#chosen, ...change }
  }

  finish() {
    const { year, month, day } = this.date
    // Where midnight of 1 January 1970 is second 0, which means "none", the day's next second stands for it.
    const birthday = Math.trunc(new Date(year, month - 1, day).getTime() / 1000) || 1
    return this.send(() => changeLoginUser({ birthday }, HttpApi.updateUserBirthday), keepUser)
  }
}

/** Day 0 of the next month is this one's last. */
const daysIn = ({ year, month }: { year: number; month: number }) => new Date(year, month, 0).getDate()

const defaultArea = '北京市'
const anyDistrict = '不限'

export class EditLocationPageState extends EditorState<Args, User> {
  /** Each area with its districts; empty until the table has been loaded. */
  @state accessor table = new Map<string, string[]>()
  @state accessor area = defaultArea
  /** Empty for no particular one. */
  @state accessor district = ''

  override initState() {
    const { area, district } = this.args.user
    if (area) Object.assign(this, { area, district })
    void this.#loadTable()
  }

  get districts(): string[] {
    return [anyDistrict, ...(this.table.get(this.area) ?? [])]
  }

  selectArea(area: string) {
    this.area = area
    this.district = ''
  }

  selectDistrict(district: string) {
    this.district = district === anyDistrict ? '' : district
  }

  finish() {
    const { area, district } = this
    return this.send(() => changeLoginUser({ area, district }, HttpApi.updateUserLocation), keepUser)
  }

  async #loadTable() {
    const { default: areas } = await import('./area.json')
    this.table = new Map(Object.entries(areas))
    // What is sent is what the wheels show.
    if (!this.table.has(this.area)) this.selectArea(defaultArea)
    if (!this.districts.includes(this.district)) this.district = ''
  }
}
