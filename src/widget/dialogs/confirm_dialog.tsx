import styles from './dialogs.module.css'
import { appNavigator } from '../../navigation/navigator'
import { page, PageState } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'

class ConfirmDialogState extends PageState<{ text: string; confirmText: string }, boolean> {}

const ConfirmDialog = page(ConfirmDialogState, ({ state }) => (
  <div class={styles.page} role="alertdialog" aria-label={state.args.text}>
    <div class={styles.confirm}>
      <p>{state.args.text}</p>
      <button class={styles.confirmButton} onClick={() => state.pop(false)}>
        取消
      </button>
      <button class={styles.confirmButton} onClick={() => state.pop(true)}>
        {state.args.confirmText}
      </button>
    </div>
  </div>
))

const kind = { ...routeKinds.dialog, barrier: 0x1a000000, closesOnBarrierTap: false }

/** Asks a question; true means that the step may be taken. The dialog has closed by then. */
export const confirmDialog = async (text: string, { confirmText = '确定' } = {}): Promise<boolean> =>
  (await appNavigator.show(ConfirmDialog, { text, confirmText }, kind)) ?? false
