import styles from './dialogs.module.css'
import { appNavigator } from '../../navigation/navigator'
import { page, PageState } from '../../navigation/page_state'
import { Spinner } from '../waiting/spinner'

/** A white card with a spinner and, if there is any, one line of text. */
export const LoadingDialogView = ({ description }: { description?: string }) => (
  <div class={styles.loading}>
    <Spinner size={20} color="var(--ink)" track="#353e3533" />
    {description && <p>{description}</p>}
  </div>
)

class LoadingDialogState extends PageState<{ description: string }> {}

/** Lies over a screen while its work runs. It takes every touch; whoever opened it closes it. */
export const LoadingDialog = page(LoadingDialogState, ({ state }) => (
  <div class={styles.page} role="alertdialog" aria-label={state.args.description || '加载中'}>
    <LoadingDialogView description={state.args.description} />
  </div>
))

/** Opens the loading dialog from code; the function returned closes this one, wherever it lies. */
export function showLoadingDialog(description: string): () => void {
  void appNavigator.show(LoadingDialog, { description })
  const dialog = appNavigator.top!
  return () => appNavigator.remove(dialog)
}
