import type { ComponentChildren } from 'preact'
import { DialogActionButton } from '../bars'
import styles from './card_dialog.module.css'

interface CardDialogProps {
  /** What a screen reader says. */
  label: string
  onClose: () => void
  children: ComponentChildren
}

/** A white card over the blurred screen, with the button that closes it below. A tap beside it does nothing. */
export const CardDialog = ({ label, onClose, children }: CardDialogProps) => (
  <div class={styles.page} role="dialog" aria-label={label}>
    <div class={styles.card}>{children}</div>
    <DialogActionButton onTap={onClose} />
  </div>
)

/** The grey box in the middle of such a card. */
export const CardBox = ({ children }: { children: ComponentChildren }) => (
  <div class={styles.box}>{children}</div>
)
