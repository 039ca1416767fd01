import styles from './dialogs.module.css'
import { appNavigator } from '../../navigation/navigator'
import { page } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { QuestionState } from './question_state'

interface Options {
  confirmText?: string
  /** Runs at the confirmation, with the question still open. True closes it; after false it can be confirmed again. */
  action?: () => Promise<boolean>
}

class ConfirmDialogState extends QuestionState<Options & { text: string }, boolean> {
  async confirm() {
    const { action } = this.args
    if (!action) return this.pop(true)
    if (!this.mounted) return
    await this.run(async () => {
      if (await action()) this.pop(true)
    })
  }
}

const ConfirmDialog = page(ConfirmDialogState, ({ state }) => (
  <div class={styles.page} role="alertdialog" aria-label={state.args.text}>
    <div class={styles.confirm}>
      <p>{state.args.text}</p>
      <button class={styles.confirmButton} disabled={state.isBusy} onClick={() => state.pop(false)}>
        取消
      </button>
      <button class={styles.confirmButton} aria-busy={state.isBusy} onClick={() => void state.confirm()}>
        {state.args.confirmText}
      </button>
    </div>
  </div>
))

const kind = { ...routeKinds.dialog, barrier: 0x1a000000, closesOnBarrierTap: false }

/**
 * Asks a question; true means that the step may be taken, or that `action` has taken it. The dialog has closed by then.
 * What must follow a success belongs into the action: it may have closed the screens below the question.
 */
export const confirmDialog = async (
  text: string,
  { confirmText = '确定', action }: Options = {},
): Promise<boolean> => (await appNavigator.show(ConfirmDialog, { text, confirmText, action }, kind)) ?? false
