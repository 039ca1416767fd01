import {
  arc,
  box,
  circle,
  slope,
  fill,
  withHoles,
  oval,
  rect,
  stroke,
  type Brush,
  type Painter,
} from './drawing'

export const plus = (x: number, y: number, arm: number) =>
  `M${x - arm} ${y}H${x + arm}M${x} ${y - arm}V${y + arm}`

export const IconAddPainter: Painter = () => stroke(circle(0.5, 0.5, 0.45) + plus(0.5, 0.5, 0.2))

export const IconAddFillPainter: Painter = ({ iconColor, color3 }) => {
  const disc = circle(0.5, 0.5, 0.5)
  return [fill(disc, iconColor), stroke(disc), stroke(plus(0.5, 0.5, 0.2), color3)]
}

export const IconClosePainter: Painter = () => stroke('M.2 .2L.8 .8M.8 .2L.2 .8')

export const IconArrowBackPainter: Painter = () => stroke('M.2 .5L.55 .15M.2 .5L.55 .85')

export const IconMenuPainter: Painter = () => stroke('M.15 .325H.85M.15 .675H.85')

export const IconTtsSettingPainter: Painter = () => stroke('M.15 .325H.85M.15 .675H.85M.25 .25V.4M.75 .6V.75')

export const IconListPainter: Painter = () =>
  stroke('M.15 .225H.225M.15 .5H.225M.15 .775H.225M.45 .225H.85M.45 .5H.85M.45 .775H.85')

export const IconGridPainter: Painter = () =>
  stroke(
    box(0.3, 0.3, 0.25, 0.25, 0.05) +
      box(0.7, 0.3, 0.25, 0.25, 0.05) +
      box(0.3, 0.7, 0.25, 0.25, 0.05) +
      box(0.7, 0.7, 0.25, 0.25, 0.05),
  )

// Dots grow with the stroke, not with the icon. They are filled: a stroke wider than its circle leaves a hole.
const dots = ({ iconColor, strokeWidth }: Brush, ...centres: number[]) =>
  fill(centres.map(x => circle(x, 0.5, (5 / 6) * strokeWidth)).join(''), iconColor)

export const IconMorePainter: Painter = brush => dots(brush, 0.125, 0.5, 0.875)

export const IconMediaActionPainter: Painter = brush => dots(brush, 0.325, 0.675)

export const IconMultiSelectPainter: Painter = () =>
  stroke('M.1 .2L.2 .35L.4 .15M.1 .6L.2 .75L.4 .55M.55 .3H.9M.55 .7H.9')

export const IconSelectedPainter: Painter = () => [
  fill(circle(0.5, 0.5, 0.45), '#c4f516'),
  stroke('M.25 .5L.4167 .6667L.75 .3333', '#fff'),
]

export const IconUnSelectedPainter: Painter = () => {
  const disc = circle(0.5, 0.5, 0.45)
  return [fill(disc, '#00000059'), stroke(disc, '#fff')]
}

export const IconQRCodePainter: Painter = ({ iconColor, unit }) => {
  const dot = (x: number, y: number) => box(x, y, 0.1, 0.1, unit)
  return [
    stroke(
      box(0.3, 0.3, 0.35, 0.35, 2 * unit) +
        box(0.75, 0.25, 0.25, 0.25, unit) +
        box(0.25, 0.75, 0.25, 0.25, unit) +
        box(0.75, 0.75, 0.25, 0.25, unit),
    ),
    fill(dot(0.3, 0.3) + dot(0.66, 0.5) + dot(0.82, 0.5) + dot(0.5, 0.66) + dot(0.5, 0.82), iconColor),
  ]
}

/** A hexagonal nut, a little flatter than a regular one. */
export const IconSettingPainter: Painter = () =>
  stroke(circle(0.5, 0.5, 0.11875) + 'M.2625 .1026H.7375L.975 .5L.7375 .8974H.2625L.025 .5Z')

export const IconWarningPainter: Painter = ({ iconColor }) =>
  fill(
    'M.4167 .1A.0833 .0833 0 0 1 .5833 .1L.5417 .55A.0417 .0417 0 0 1 .4583 .55Z' + circle(0.5, 0.8, 1 / 12),
    iconColor,
  )

export const IconNetworkPainter: Painter = ({ iconColor }) => [
  stroke([1.5, 1, 0.5].map(size => arc(0.5, 0.85, size, size, 1.25, 0.5)).join('')),
  fill(circle(0.5, 0.85, 0.075), iconColor),
]

export const IconPublicReadPainter: Painter = () =>
  stroke(circle(0.5, 0.5, 0.375) + oval(0.5, 0.5, 0.25, 0.75) + oval(0.5, 0.5, 0.75, 0.25))

export const IconSelfReadPainter: Painter = ({ unit }) =>
  stroke(arc(0.5, 0.3, 0.3, 0.4, -1, 1) + box(0.5, 0.6, 0.75, 0.55, 0.1) + box(0.5, 0.6, 0.15, 0.15, unit))

export const IconSomePeopleReadPainter: Painter = () =>
  stroke('M.1 .5C.4 .15 .6 .15 .9 .5C.6 .85 .4 .85 .1 .5' + circle(0.5, 0.5, 0.16))

export const IconSomePeopleCannotReadPainter: Painter = brush => [
  withHoles(slope(0, 1, 2.5 * brush.unit), IconSomePeopleReadPainter(brush)),
  stroke('M.25 .25L.75 .75'),
]

export const IconVerifiedUserPainter: Painter = () =>
  stroke('M.1 .8V.2L.5 .05L.9 .2V.8C.55 1.1 .45 1.1 .1 .8ZM.325 .4L.5 .75L.675 .4')

export const IconLocationPainter: Painter = ({ iconColor, unit }) => {
  const flank = (sweep: number) => arc(0.5, 0.425, 0.7, 0.7, -0.5, sweep)
  return [
    stroke(circle(0.5, 0.425, 0.11) + flank(0.7) + 'Q.5 .95 .45 .825' + flank(-0.7) + 'Q.5 .95 .55 .825'),
    stroke('M.3 .94H.7', iconColor, 1.2 * unit),
  ]
}

export const IconTimePainter: Painter = ({ color2, color3, unit }) => [
  fill(circle(0.5, 0.5, 0.5), color2),
  stroke('M.5 .5V.125' + circle(0.5, 0.5, unit), color3),
]

const binLid = 'M.3333 .1H.6667M.075 .3H.925'
const binBody = (unit: number) => rect(0.2, 0.25, 0.8, 0.95, 2 * unit)

export const IconDeletePainter: Painter = ({ unit }) => [
  stroke(binLid),
  withHoles(rect(0, 0, 1, 0.3), stroke(binBody(unit))),
]

export const IconDeleteFillPainter: Painter = ({ iconColor, strokeWidth, unit }) => {
  const slot = (x: number) => box(x, 0.625, strokeWidth, 0.25 + strokeWidth, strokeWidth / 2)
  return [
    stroke(binLid),
    withHoles(rect(0, 0, 1, 0.3) + slot(0.4) + slot(0.6), fill(binBody(unit), iconColor)),
  ]
}
