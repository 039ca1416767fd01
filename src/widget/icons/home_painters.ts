import { arc, box, circle, fill, oval, rect, stroke, withHoles, type Painter } from './drawing'

// All that home and the conversation list show. An icon of another file would bring all of that file to a start.

export const IconChatPainter: Painter = ({ color2, color3 }) => [
  stroke('M.25 .8V.885L.5 .8Z', color2),
  fill(circle(0.5, 0.5, 0.4), color2),
  stroke('M.35 .35H.6M.3 .5H.5', color3),
]

export const IconWLogPainter: Painter = ({ color2, color3 }) => {
  const planet = circle(0.5, 0.5, 0.375) + oval(0.5, 0.5, 0.9, 0.15)
  return [stroke(planet, color2), fill(planet, color2), stroke('M.3 .5L.45 .45L.55 .55L.7 .5', color3)]
}

export const shoulders = rect(0.225, 0.7, 0.775, 0.9, 0.15, 0.1)
export const person = circle(0.5, 0.35, 0.25) + shoulders
export const smile = arc(0.5, 0.35, 0.2, 0.2, 0.15, 0.7)
export const personBehind = arc(0.6, 0.35, 0.6, 0.6, -0.2, 0.5) + arc(0.7, 0.8, 0.4, 0.4, -0.4, 0.35)

export const IconMePainter: Painter = ({ color2, color3 }) => [
  stroke(person, color2),
  fill(person, color2),
  stroke(smile, color3),
]

export const IconFriendPainter: Painter = ({ color2, color3 }) => [
  stroke(person + personBehind, color2),
  fill(person, color2),
  stroke(smile, color3),
]

export const robotEyes = (y: number) => box(0.35, y, 0.125, 0.25, 0.1) + box(0.65, y, 0.125, 0.25, 0.1)

export const IconRobotIconPainter: Painter = ({ color2, color3 }) => [
  fill(circle(0.5, 0.1, 0.075) + box(0.5, 0.15, 0.1, 0.2) + box(0.5, 0.575, 0.9, 0.7, 0.325), color2),
  fill(robotEyes(0.55), color3),
]

export const IconNotificationPainter: Painter = ({ iconColor, unit }) =>
  fill(
    rect(0.43, 0.075, 0.57, 0.175, 3 * unit, 0) +
      rect(0.25, 0.2, 0.75, 0.75, 4 * unit, 0) +
      rect(0.175, 0.7, 0.825, 0.8, 2 * unit, 0) +
      rect(0.4, 0.825, 0.6, 0.925, 0, 3 * unit),
    iconColor,
  )

export const IconSearchPainter: Painter = () => stroke(circle(0.5, 0.5, 1 / 3) + 'M.7857 .7857L.8571 .8571')

/** Through the middle of all four sides. */
const cross = 'M0 .3333H.3333V0H.6667V.3333H1V.6667H.6667V1H.3333V.6667H0Z'

export const IconScanPainter: Painter = () => [
  withHoles(cross, stroke(box(0.5, 0.5, 0.8, 0.8, 0.1))),
  stroke('M.25 .5H.75'),
]
