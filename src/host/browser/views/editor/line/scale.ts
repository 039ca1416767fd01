import { toUnits } from '../../../../../widget/screen'
import { second } from '../edit'
import styles from './line.module.css'

/** In units. */
const widthOfSecond = 60

export const widthOf = (time: number) => (time / second) * widthOfSecond
export const timeOf = (width: number) => Math.round((width / widthOfSecond) * second)
export const px = (time: number) => `${widthOf(time)}px`

/** A point of the screen as the app wants it: in whole units, from the corner of its column, which the line spans. */
export function placeOf(control: Element, x: number, y: number) {
  const { left } = control.closest(`.${styles.line}`)!.getBoundingClientRect()
  return { x: Math.round(toUnits(x - left)), y: Math.round(toUnits(y)) }
}
