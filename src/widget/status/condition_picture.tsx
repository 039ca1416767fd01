import { cssColor } from '../../model/color'
import { StatusUtil } from '../../model/status_util'
import styles from './condition_card.module.css'

export const conditionColor = (condition: string) => cssColor(StatusUtil.getColor(condition))

/** Fills its place. A condition that this version doesn't know has no picture: its colour and name stand alone. */
export function ConditionPicture({ condition, isSmall }: { condition: string; isSmall?: boolean }) {
  const path = isSmall ? StatusUtil.getScaleStatusImage(condition) : StatusUtil.getStatusImage(condition)
  return path ? <img class={styles.picture} src={`/${path}`} alt="" draggable={false} /> : null
}
