import { arc, box, circle, fill, layer, rect, slope, stroke, withHoles, type Painter } from './drawing'

/** An equilateral triangle with round corners; a hairline along its edges keeps the corners seamless. */
export const IconPlayPainter: Painter = ({ iconColor, unit }) => {
  const hairline = unit / (globalThis.devicePixelRatio || 1)
  const triangle =
    'M.3353 .0933L.9147 .4567V.5433L.3353 .9067L.2603 .8634V.1366Z' +
    circle(0.3103, 0.1366, 0.05) +
    circle(0.8897, 0.5, 0.05) +
    circle(0.3103, 0.8634, 0.05)
  return [
    fill(triangle, iconColor),
    stroke('M.3353 .0933L.9147 .4567M.9147 .5433L.3353 .9067M.2603 .8634V.1366', iconColor, hairline),
  ]
}

export const IconPausePainter: Painter = () => stroke('M.25 .2V.8M.75 .2V.8')

/** Level bars side by side, as tall as told. */
const levels = [0.2, 0.45, 0.75, 0.45, 0.2]
  .map((height, i) => box((2 * i + 0.5) / 9, 0.5, 1 / 9, height, 1 / 18))
  .join('')

export const IconAudioOnPainter: Painter = ({ iconColor }) => fill(levels, iconColor)

export const IconAudioOffPainter: Painter = ({ iconColor, strokeWidth }) => [
  fill(levels, iconColor),
  stroke('M.15 .15L.85 .85', '#fff', 2 * strokeWidth),
  stroke('M.15 .15L.85 .85'),
]

/** The front of a speaker: a box open to a line at its right. */
const speaker: Painter = ({ color2, unit }) => {
  const body = rect(0.05, 0.25, 0.65, 0.75, unit)
  return [
    withHoles(rect(0.6, 0.15, 1, 1), [fill(body, `rgb(from ${color2} r g b / .102)`), stroke(body)]),
    stroke('M.6 .05V.95'),
  ]
}

export const IconVolumeOnPainter: Painter = brush => [
  speaker(brush),
  stroke(arc(2 / 3, 0.5, 0.5, 0.5, -0.25, 0.5)),
]

export const IconVolumeOffPainter: Painter = brush => [
  speaker(brush),
  stroke('M.7889 .3889L1.0111 .6111M.7889 .6111L1.0111 .3889'),
]

export const IconRecordPainter: Painter = () => {
  const capsule = box(0.5, 0.35, 0.36, 0.6, 0.2)
  return [stroke(capsule + arc(0.5, 0.35, 0.74, 0.92, 0.1, 0.8) + 'M.5 .85V.95'), fill(capsule, '#0000001a')]
}

export const IconMusicPainter: Painter = ({ iconColor, unit }) => {
  const head = circle(1 / 3, 0.55 + 1 / 6, 1 / 6)
  return [
    stroke('M.5 .1V.7' + head),
    fill(head, iconColor),
    stroke(`M${0.5 + unit} .1H.7`, iconColor, 3 * unit),
  ]
}

export const IconTextPainter: Painter = () => stroke('M.2 .2H.8M.5 .25V.875')

export const IconTtsPainter: Painter = () =>
  stroke('M-.1 .2H.5M.2 .2V.9M.4 .525V.675M.6 .4V.8M.8 .25V.95M1 .4V.8M1.2 .525V.675')

export const IconSpeedPainter: Painter = () => stroke(arc(0.5, 0.5, 0.9, 0.9, 0.75, 1.5) + 'M.5 .5L.625 .375')

export const IconSplitPainter: Painter = ({ unit }) => [
  withHoles(box(0.5, 0.5, 1 / 3, 1), stroke(box(0.5, 0.5, 0.9, 0.7, unit))),
  stroke('M.5 .05V.95'),
]

export const IconRotatePainter: Painter = ({ unit }) =>
  stroke(`M.5 .05l${2 * unit} ${-unit}M.5 .05l${unit} ${2 * unit}` + arc(0.5, 0.5, 0.9, 0.9, -0.5, 1.75))

/** Two opposite corners of a frame. */
export const IconResizePainter: Painter = ({ unit }) =>
  withHoles(rect(0.5, 0, 1, 0.5) + rect(0, 0.5, 0.5, 1), stroke(rect(0.1, 0.1, 0.9, 0.9, 2 * unit)))

export const IconMobilePainter: Painter = IconResizePainter

export const IconDirectionPainter: Painter = ({ unit }) =>
  stroke(
    arc(0.35, 0.35, 0.5, 0.5, 1, 0.5) +
      `M${0.35 - 3 * unit} .05L.35 ${0.05 + unit}` +
      box(0.6, 0.6, 0.65, 0.65, 2 * unit),
  )

export const IconFilterPainter: Painter = ({ unit }) => {
  const top = circle(0.5, 0.5 - 4 * unit, 0.25)
  const left = circle(0.5 - 4 * unit, 0.5 + 3 * unit, 0.25)
  const right = circle(0.5 + 4 * unit, 0.5 + 3 * unit, 0.25)
  return [
    fill(top, '#0000000d'),
    fill(left, '#00000026'),
    fill(right, '#00000040'),
    stroke(top + left + right),
  ]
}

/** A round sticker whose lower right edge peels off. */
export const IconStickerPainter: Painter = ({ iconColor, unit }) => {
  const outline = arc(0.5, 0.5, 0.9, 0.9, 0.375, 1.75) + 'Z'
  return [
    fill(outline, '#0000001a'),
    stroke(outline),
    fill(arc(0.75 + unit, 0.75 + unit, 0.45, 0.45, 0.75, 1) + 'Z', iconColor),
    stroke('M.3333 .3333H.6667M.3333 .5H.5'),
  ]
}

const frame = box(0.5, 0.5, 0.85, 0.85, 0.25)

export const IconImagePainter: Painter = ({ iconColor, color2 }) => [
  fill(frame, color2),
  fill(circle(0.35, 0.375, 0.1), iconColor),
  stroke(frame + arc(0.7, 0.7, 0.5, 0.5, -1, 0.5)),
]

export const IconVideoPainter: Painter = ({ iconColor, color2 }) => {
  const triangle = 'M.4 .375V.625L.6 .5Z'
  return [fill(frame, color2), fill(triangle, iconColor), stroke(triangle + frame)]
}

export const IconCameraPainter: Painter = ({ color2, color3, unit }) => [
  fill(box(0.5, 0.6, 0.9, 0.7, 2 * unit) + box(0.5, 2 / 9, 0.4, 0.1, 2 * unit), color2),
  stroke(circle(0.5, 0.6, 1 / 6), color3),
]

/** A camera with two curved arrows cut out of it. */
export const IconSwitchCameraPainter: Painter = ({ id, iconColor, unit }) => {
  const radius = 1 / 4.5
  const half = (from: number) => arc(0.5, 0.6, 2 * radius, 2 * radius, from, 0.75)
  const [top, bottom] = [0.6 - radius, 0.6 + radius]
  return layer(
    id,
    fill(box(0.5, 0.6, 1, 0.8, 2 * unit) + box(0.5, 2 / 9, 0.4, 0.2, 2 * unit), iconColor),
    stroke(
      `M.5 ${top}l${2 * unit} ${-unit}M.5 ${top}l${unit} ${2 * unit}${half(-0.5)}` +
        `M.5 ${bottom}l${-unit} ${-2 * unit}M.5 ${bottom}l${-2 * unit} ${unit}${half(0.5)}`,
    ),
  )
}

const bolt = 'M.5 0L.25 .625H.5V1L.75 .375H.5Z'

export const IconFlashLightOnPainter: Painter = ({ iconColor }) => fill(bolt, iconColor)

export const IconFlashLightOffPainter: Painter = ({ iconColor, unit }) => [
  withHoles(slope(0.2, 0.8, 5 * unit), fill(bolt, iconColor)),
  stroke('M.2 .2L.8 .8'),
]

// The torches are taller than their square: whoever places them leaves room above and below.
const torch = 'M.1 .1H.9V.3333L.75 .6V1.5A.25 .125 0 0 1 .25 1.5V.6L.1 .3333Z'
const lens = (unit: number) => `M.1 ${-3 * unit}H.9`

/** A torch that is lit: a tap turns it off. */
export const IconTurnOffFlashLightPainter: Painter = ({ iconColor, unit }) => [
  fill(torch, iconColor),
  stroke(lens(unit)),
  stroke('M.5 .8V.9667', '#c1c4c0', 3 * unit),
  stroke('M.5 -.55V-.8M.1 -.5L0 -.7M.9 -.5L1 -.7', '#fff', 3 * unit),
]

export const IconTurnOnFlashLightPainter: Painter = ({ unit }) => stroke(torch + 'M.5 .8V.9667' + lens(unit))
