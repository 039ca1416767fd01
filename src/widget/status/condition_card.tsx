import type { ComponentChildren } from 'preact'
import { StatusUtil } from '../../model/status_util'
import styles from './condition_card.module.css'
import { conditionColor, ConditionPicture } from './condition_picture'

interface ConditionCardProps {
  condition: string
  /** Where it stands. The editor's has its own size; the others fill their place. */
  size: 'editor' | 'selector' | 'dialog'
  /** Stands above the picture. */
  children?: ComponentChildren
}

/** A condition's picture and name on its colour. */
export const ConditionCard = ({ condition, size, children }: ConditionCardProps) => (
  <div class={styles[size]} style={{ backgroundColor: conditionColor(condition) }}>
    {children}
    <div class={styles.place}>
      <ConditionPicture condition={condition} />
    </div>
    <p class={styles.name}>{StatusUtil.getName(condition)}</p>
  </div>
)
