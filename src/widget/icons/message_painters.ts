import {
  box,
  circle,
  fill,
  withHoles,
  moved,
  rect,
  shadow,
  stroke,
  type Brush,
  type Painter,
} from './drawing'
import { plus } from './signs_painters'

export const IconSendPainter: Painter = ({ unit }) =>
  stroke(`M1 0L${0.5 - unit} ${0.5 - unit}L0 .3333ZM1 0L${0.5 + unit} ${0.5 + unit}L.6667 1Z`)

/** Keys as large as the stroke makes them. They are filled: a stroke wider than its shape leaves a hole. */
export const IconKeyboardPainter: Painter = ({ iconColor, strokeWidth, unit }) => {
  const side = strokeWidth / 3
  const key = (x: number, y: number, width: number, height: number) => {
    const radius = Math.min(unit, height / 2) + strokeWidth / 2
    return box(x, y, width + strokeWidth, height + strokeWidth, radius)
  }
  const column = (x: number) => key(x, 0.375 - side / 2, side, side) + key(x, 0.525 + side / 2, side, side)
  const spaceBar = key(0.5, 0.75 + side / 6, 0.35, side / 3)
  return [
    stroke(box(0.5, 0.5, 0.85, 0.85, 0.25)),
    fill(column(0.3) + column(0.5) + column(0.7) + spaceBar, iconColor),
  ]
}

export const IconReplyPainter: Painter = () => [
  withHoles(rect(0, 0, 0.2, 0.45) + rect(0.8, 0.55, 1, 1), stroke(box(0.5, 0.5, 0.9, 0.5, 0.2))),
  stroke('M.3 .1L.1 .25L.3 .4M.7 .6L.9 .75L.7 .9'),
]

export const IconWithdrawPainter: Painter = () => [
  withHoles('M0 0H.2V.5H.4V1H0Z', stroke(box(0.5, 0.5, 0.9, 0.5, 0.2))),
  stroke('M.3 .1L.1 .25L.3 .4'),
]

export const IconCopyPainter: Painter = ({ strokeWidth, unit }) => [
  stroke(box(0.4, 0.6, 0.65, 0.65, 2 * unit)),
  // Of the card behind, a band along its upper and right edges is left.
  moved(
    0.1,
    -0.1,
    0,
    withHoles(
      box(0.5 - strokeWidth, 0.5 + strokeWidth, 0.65, 0.65),
      stroke(box(0.5, 0.5, 0.65, 0.65, 2 * unit)),
    ),
  ),
]

export const IconAnimationPainter: Painter = brush => moved(0.5, -0.25, 45, IconCopyPainter(brush))

export const IconEditPainter: Painter = brush => pencil(brush)

/** Compose: a plus and a pencil. */
export const IconMediaPainter: Painter = brush => [
  stroke(plus(4 * brush.unit, 0.3, 2 * brush.unit)),
  pencil(brush),
]

function pencil({ color2, unit }: Brush) {
  const half = 2 * unit
  const outline =
    `M${0.5 - half} .05A${half} ${half} 0 0 1 ${0.5 + half} .05` +
    `V.9L.5 ${0.9 + 3 * unit}L${0.5 - half} .9Z`
  return moved(0.5, -1 / 6, 45, [stroke(outline), fill(outline, color2)])
}

export const IconContentPainter: Painter = () =>
  stroke('M.325 .1V.25M.675 .1V.25M.3 .425H.7M.3 .625H.7' + box(0.5, 0.525, 0.8, 0.7, 0.1))

export const IconDescriptionPainter: Painter = () => [
  withHoles(rect(0.7, 0, 1, 0.3), stroke(box(0.5, 0.55, 0.8, 0.8, 0.1))),
  stroke('M.3 .35H.5M.3 .55H.7M.3 .75H.7M.7 .15L.9 .3'),
]

const bars = (...heights: number[]) => heights.map(y => box(0.5, y, 0.6, 0.08)).join('')

export const IconEmptyContentPainter: Painter = ({ iconColor, unit }) =>
  withHoles(bars(0.275, 0.425, 0.575, 0.725), fill(rect(0.05, 0.05, 0.95, 0.95, 4 * unit), iconColor))

export const IconEmptyMessagePainter: Painter = ({ iconColor, unit }) =>
  withHoles(
    bars(0.35, 0.5, 0.65),
    fill(
      rect(0.05, 0.125, 0.95, 0.875, 4 * unit) +
        `M${0.5 + 6 * unit} .85L.5 ${0.85 + 6 * unit}L${0.5 - 6 * unit} .85Z`,
      iconColor,
    ),
  )

const heart = 'M.5 .3C.15 -.05 -.275 .475 .5 .875C1.275 .475 .85 -.05 .5 .3'

export const IconLikePainter: Painter = () => stroke(heart)

export const IconHeartPainter: Painter = ({ color2 }) => [stroke(heart), fill(heart, color2)]

/** Five tips, one pointing up. */
const star = `M${Array.from({ length: 10 }, (_, i) => {
  const radius = i % 2 ? 0.45 : 0.25
  const angle = (i * Math.PI) / 5
  return `${(0.5 + radius * Math.sin(angle)).toFixed(4)} ${(0.5 + radius * Math.cos(angle)).toFixed(4)}`
}).join('L')}Z`

export const IconCollectionPainter: Painter = () => stroke(star)

export const IconStarPainter: Painter = ({ color2 }) => [fill(star, color2), stroke(star)]

export const IconLabelPainter: Painter = ({ color2, color3, unit }) => [
  fill(circle(0.5, 0.5, 0.5), color2),
  stroke('M.25 .5Q.1667 .1667 .5 .25L.75 .5L.5 .75L.25 .5', color3),
  fill(circle(0.375, 0.375, 1.5 * unit), color3),
]

export const IconStatusPainter: Painter = ({ color2, color3 }) => [
  fill(circle(0.5, 0.5, 0.5), color2),
  stroke('M.5 .5C.15 -.1 .05 1.2 .5 .5C.85 -.1 .95 1.2 .5 .5', color3),
]

export const IconTopicPainter: Painter = () => stroke('M.1 .3H.9M.1 .7H.9M.3 .1V.9M.7 .1V.9')

export const IconAIPainter: Painter = () => stroke('M.075 .85L.35 .2H.45L.725 .85M.2 .625H.6M.95 .2V.85')

/** A tone arm that turns about the upper left corner of its square. */
export const IconPlayLinePainter: Painter = ({ iconColor, unit }) => {
  const pivot = circle(0, 0, 0.0375)
  const arm = 'M0 0L.1 .1Q.15 .15 .2 .15H.3'
  const head = box(0.4, 0.15, 0.125, 0.035, 0.5 * unit)
  return [
    ...[arm, pivot, head].map(shape => shadow(shape, 2 * unit)),
    stroke(pivot + arm + head, '#d0d3cc', 2.5 * unit),
    stroke(pivot + arm + head, iconColor, 1.5 * unit),
  ]
}
