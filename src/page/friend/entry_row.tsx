import type { ComponentChildren } from 'preact'
import { Glyph } from '../../widget/icons/glyph'
import styles from './friend.module.css'

interface EntryRowProps {
  text: string
  /** Without it, a plus. */
  icon?: ComponentChildren
  onTap: () => void
}

/** A row above a list that leads to another screen: a black disc where the others have their avatar, and a text. */
export const EntryRow = ({ text, icon = <Glyph name="add" size={24} />, onTap }: EntryRowProps) => (
  <button class={styles.entry} onClick={onTap}>
    <span class={styles.disc}>{icon}</span>
    {text}
  </button>
)
