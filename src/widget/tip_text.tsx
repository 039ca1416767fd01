import styles from './tip_text.module.css'

/** A grey bar over a part of a list. */
export const TipText = ({ text }: { text: string }) => <p class={styles.bar}>{text}</p>
