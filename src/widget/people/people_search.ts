import type { User } from '../../model/user'
import { state } from '../../navigation/page_state'
import { latestOnly } from '../../utils/latest_only'

/** A search field's text and whom it finds. */
export class PeopleSearch {
  @state accessor text = ''
  /** Unknown until the first answer to a text has come. */
  @state accessor results: User[] | undefined
  /** The field has the focus: a page has no other sign that the keyboard is shown. */
  @state accessor isKeyboardVisible = false

  constructor(
    private readonly find: (key: string) => Promise<User[]>,
    readonly redraw: () => void,
  ) {}

  async type(text: string) {
    this.text = text
    if (!text) this.results = undefined
    await this.run()
  }

  /** Searches for the present text. */
  readonly run = latestOnly(async () => {
    const key = this.text
    if (!key) return
    const found = await this.find(key)
    if (key === this.text) this.results = found
  })
}
