import { arc, box, circle, fill, slope, stroke, withHoles, type Painter } from './drawing'
import { IconFriendPainter, person, personBehind, robotEyes, shoulders, smile } from './home_painters'
import { plus } from './signs_painters'

export const IconPersonPainter: Painter = ({ color2 }) => {
  const figure = box(0.5, 0.3, 2 / 7, 1 / 3, 1 / 6) + 'M.2 .85C0 .55 1 .55 .8 .85Z'
  return [stroke(figure), fill(figure, color2)]
}

export const IconPersonFillPainter: Painter = ({ iconColor }) =>
  fill(box(0.5, 0.34, (0.38 * 6) / 7, 0.38, 0.19) + 'M.2 .8889C-.1 .52 1.1 .52 .8 .8889Z', iconColor)

export const IconAddPersonPainter: Painter = ({ color2, color3, unit }) => {
  const sign = plus(2 * unit, 0.6, 2 * unit)
  return [stroke(person + smile + sign), fill(person, color2), stroke(sign, color2), stroke(smile, color3)]
}

export const IconAddChatGroupPainter: Painter = ({ unit }) =>
  stroke(person + personBehind + smile + plus(2 * unit, 0.6, 2 * unit))

export const IconGroupNotiPainter: Painter = brush => [
  stroke('M.13 0L.2 .1M0 .13L.1 .2', brush.color2),
  IconFriendPainter(brush),
]

export const IconFriendsReadPainter: Painter = () =>
  stroke(circle(0.5, 0.325, 0.25) + shoulders + personBehind + arc(0.5, 0.325, 0.2, 0.2, 0.15, 0.7))

export const IconNotFriendPainter: Painter = ({ unit }) => [
  withHoles(slope(0, 1, 3 * unit), stroke(person + personBehind + smile)),
  stroke('M.15 .15L.9 .9'),
]

export const IconFriendsPainter: Painter = () =>
  stroke(
    box(0.45, 0.3, 2 / 7, 1 / 3, 1 / 6) +
      'M.15 .85C-.05 .55 .95 .55 .75 .85Z' +
      'M.7 .25H.85M.75 .4H.85M.8 .55H.85',
  )

export const IconPeoplePainter: Painter = ({ color2, color3 }) => {
  const bodies = arc(0.35, 0.8, 0.45, 0.45, -0.1, -0.8) + 'Z' + arc(0.65, 0.75, 0.45, 0.45, -0.1, -0.8) + 'Z'
  return [
    fill(box(0.5, 0.5, 0.9, 0.9, 0.3), color2),
    fill(circle(0.35, 0.35, 0.12) + circle(0.65, 0.3, 0.12) + bodies, color3),
    stroke(bodies, color3),
  ]
}

export const IconGroupPainter: Painter = ({ iconColor }) => {
  const nodes =
    circle(0.5, 1 / 3, 0.1) +
    circle(0.5, 0.75, 0.075) +
    circle(0.125, 0.75, 0.075) +
    circle(0.875, 0.75, 0.075)
  return [fill(nodes, iconColor), stroke(nodes + 'M.5 .25V.75M.125 .75H.875')]
}

export const IconMalePainter: Painter = () => stroke(circle(0.4, 0.6, 0.275) + 'M.6 .4L.8 .2M.6 .2H.8V.4')

export const IconFemalePainter: Painter = () => stroke(circle(0.5, 0.4, 0.275) + 'M.3 .825H.7M.5 .75V.95')

/** The sign for a gender kept private. */
export const IconSecretPainter: Painter = () => stroke(circle(0.5, 0.5, 0.4) + 'M.25 .25L.75 .75')

export const IconRobotPainter: Painter = ({ iconColor, color2, color3 }) => [
  stroke(circle(0.5, 0.05, 0.06) + box(0.5, 0.1, 0.05, 0.2), color3),
  fill(box(0.5, 0.55, 0.95, 0.75, 0.3), iconColor),
  fill(box(0.5, 0.525, 0.7, 0.5, 0.2), color2),
  fill(robotEyes(0.525), color3),
]

export const IconEmotionPainter: Painter = ({ color2, color3, unit }) => [
  fill(circle(0.5, 0.5, 0.5), color2),
  fill(
    circle(0.5 - 1 / 7, 1 / 3, 1.5 * unit) +
      circle(0.5 + 1 / 7, 1 / 3, 1.5 * unit) +
      arc(0.5, 0.5, 0.5, 0.5, 0, 1) +
      'Z',
    color3,
  ),
]
