import { account } from '../../model/account'
import { PageState, state } from '../../navigation/page_state'
import type { Reply } from '../../net/http_api/endpoint'
import { showErrorSnackBar } from '../../utils/message'
import { runBusy } from '../../utils/run_busy'

/** A screen that changes one value on the server and then closes. */
export abstract class EditorState<Args, Result = void> extends PageState<Args, Result> {
  @state accessor isBusy = false

  /** The action of its bar: checks the value and, as a rule, calls `send`. */
  abstract finish(): Promise<void>

  /**
   * Sends one request at a time. A refusal is shown and the screen stays. After a success `keep` stores the change,
   * even if the screen has been closed meanwhile, and gives what the screen is left with.
   */
  protected async send<View>(
    /** Gives nothing if the user has signed out before it could be sent. */
    request: () => Promise<Reply<View> | undefined>,
    keep: (reply: View) => Result | Promise<Result>,
    /** Said in place of the server's reason. */
    refusalText?: string,
  ) {
    await runBusy(this, 'isBusy', async () => {
      const isSameAccount = account.watch()
      const reply = await request()
      if (!reply || !isSameAccount()) return
      if (reply.code !== 0) return showErrorSnackBar(refusalText ?? reply.msg)
      const result = await keep(reply as View)
      if (this.mounted) this.pop(result)
    })
  }
}

/** An editor whose value is a text. */
export abstract class TextEditorState<Args, Result = void> extends EditorState<Args, Result> {
  @state accessor text = ''

  /** What the field holds when the screen opens. */
  protected abstract get initialText(): string

  override initState() {
    this.text = this.initialText
  }
}
