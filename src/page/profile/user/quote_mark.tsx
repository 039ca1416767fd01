import { Glyph } from '../../../widget/icons/glyph'
import styles from './profile_post_list.module.css'

/** Stands at the beginning of a line. */
export const QuoteMark = () => (
  <span class={styles.quote}>
    <Glyph name="quote" size={16} color="#fff" />
  </span>
)
