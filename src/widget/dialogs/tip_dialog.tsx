import styles from './dialogs.module.css'
import { page, PageState } from '../../navigation/page_state'

class TipDialogState extends PageState<{ imagePath?: string; description: string; buttonText: string }> {}

/** A notice with a picture and one button, which alone closes it. */
export const TipDialog = page(TipDialogState, ({ state }) => {
  const { imagePath, description, buttonText } = state.args
  return (
    <div class={`${styles.page} ${styles.dimmed}`} role="alertdialog" aria-label={description}>
      <div class={styles.tip}>
        {imagePath && <img src={`/${imagePath}`} width="70" height="70" alt="" />}
        <p>{description}</p>
        <button class={styles.tipButton} onClick={() => state.pop()}>
          {buttonText}
        </button>
      </div>
    </div>
  )
})
