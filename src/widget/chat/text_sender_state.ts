import { PageState, state } from '../../navigation/page_state'
import { getSubEmojiText } from '../../utils/emoji_text'
import type { Draft } from '../text/draft'

export interface TextSenderArgs {
  /** Kept by the opener: a text that wasn't sent is there again the next time. */
  draft: Draft
  /** False hides the emoji button. */
  showEmotionSelector?: boolean
  /** An "@" has just been typed. */
  onAt?: () => void
  /** Panel and keyboard have changed places, and have come to rest. */
  onEmotionStatusChanged?: () => void
}

/** In characters as a reader counts them. */
const longestText = 1000
/** In milliseconds. */
const keyboardDelay = 500

/** The bar in which a text message is written; it closes with that text. */
export class TextSenderState extends PageState<TextSenderArgs, string> {
  /** The emoji panel stands in the keyboard's place. */
  @state accessor showEmotion = false

  override initState() {
    this.endWith(this.draft.watch(() => this.redraw()))
  }

  get draft(): Draft {
    return this.args.draft
  }

  edit(text: string, caret: number) {
    if (this.draft.edit(text, caret)) this.args.onAt?.()
    this.redraw()
  }

  insertEmoji(token: string) {
    this.draft.insert(token)
    this.redraw()
  }

  updateEmotionStatus(isShown: boolean) {
    this.showEmotion = isShown
    setTimeout(() => this.args.onEmotionStatusChanged?.(), keyboardDelay)
  }

  send() {
    const { text } = this.draft
    if (!text) return
    this.draft.set('')
    this.pop(getSubEmojiText(text, longestText))
  }
}
