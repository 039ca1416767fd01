import type { ComponentChildren } from 'preact'

// Icons are drawn in a square of side 1, y pointing down. A shape is SVG path data, and shapes of one
// colour are joined into one path: where a translucent icon crosses itself, it stays even.

/** What an icon is drawn with. Lengths are fractions of its side. */
export interface Brush {
  iconColor: string
  color2: string
  color3: string
  strokeWidth: number
  /** One design unit: some details keep their size, whatever the icon's. */
  unit: number
  /** Names this one drawing in the document, for its mask. */
  id: string
}

export type Painter = (brush: Brush) => ComponentChildren

const round = (length: number) => Math.round(length * 1e4) / 1e4

/**
 * Part of the ellipse that fills a box with the centre x, y. Angles are multiples of π, clockwise from the right.
 */
export function arc(x: number, y: number, width: number, height: number, from: number, sweep: number) {
  const point = (angle: number) =>
    `${round(x + (width / 2) * Math.cos(angle * Math.PI))} ${round(y + (height / 2) * Math.sin(angle * Math.PI))}`
  const flags = `${+(Math.abs(sweep) > 1)} ${+(sweep > 0)}`
  return `M${point(from)}A${round(width / 2)} ${round(height / 2)} 0 ${flags} ${point(from + sweep)}`
}

export function oval(x: number, y: number, width: number, height: number) {
  const half = `a${round(width / 2)} ${round(height / 2)} 0 0 1 `
  return `M${round(x - width / 2)} ${round(y)}${half}${round(width)} 0${half}${-round(width)} 0Z`
}

export const circle = (x: number, y: number, radius: number) => oval(x, y, 2 * radius, 2 * radius)

/** A rectangle by its edges, with the radii of its upper and its lower corners. Radii that don't fit shrink together. */
export function rect(left: number, top: number, right: number, bottom: number, upper = 0, lower = upper) {
  const tooLarge = Math.max(
    1,
    (2 * Math.max(upper, lower)) / (right - left),
    (upper + lower) / (bottom - top),
  )
  const u = round(upper / tooLarge)
  const l = round(lower / tooLarge)
  return (
    `M${round(left + u)} ${round(top)}H${round(right - u)}a${u} ${u} 0 0 1 ${u} ${u}` +
    `V${round(bottom - l)}a${l} ${l} 0 0 1 ${-l} ${l}H${round(left + l)}a${l} ${l} 0 0 1 ${-l} ${-l}` +
    `V${round(top + u)}a${u} ${u} 0 0 1 ${u} ${-u}Z`
  )
}

/** A rectangle by its centre. */
export const box = (x: number, y: number, width: number, height: number, radius = 0) =>
  rect(x - width / 2, y - height / 2, x + width / 2, y + height / 2, radius)

/** Strokes are as wide as the brush and in its icon colour, with round ends and corners, unless told otherwise. */
export const stroke = (shapes: string, color?: string, width?: number) => (
  <path d={shapes} stroke={color} stroke-width={width} />
)

export const fill = (shapes: string, color: string) => <path d={shapes} fill={color} stroke="none" />

/** Draws with the coordinates moved, then turned clockwise by some degrees. */
export const moved = (x: number, y: number, degrees: number, drawn: ComponentChildren) => (
  <g transform={`translate(${x} ${y})rotate(${degrees})`}>{drawn}</g>
)

/** What is drawn, without what the second drawing covers, which is to be in black. For shapes no hole can have. */
export const layer = (id: string, drawn: ComponentChildren, erased: ComponentChildren) => (
  <>
    <mask id={id} maskUnits="userSpaceOnUse" x="0" y="0" width="1" height="1" stroke="#000">
      {fill('M0 0H1V1H0Z', '#fff')}
      {erased}
    </mask>
    <g mask={`url(#${id})`}>{drawn}</g>
  </>
)

/** What is drawn, without what lies in some holes. They may not cross each other. Much cheaper than a `layer`. */
export const withHoles = (holes: string, drawn: ComponentChildren) => (
  <g clip-path={`path(evenodd,"M0 0H1V1H0Z${holes}") view-box`}>{drawn}</g>
)

/** A straight band of some width that falls from its one end to the other at 45 degrees. */
export function slope(from: number, to: number, width: number) {
  const side = width / Math.SQRT2 / 2
  const point = (x: number, y: number) => `${round(x)} ${round(y)}`
  return (
    `M${point(from + side, from - side)}L${point(to + side, to - side)}` +
    `L${point(to - side, to + side)}L${point(from - side, from + side)}Z`
  )
}

/** The soft shadow of something that floats above the ground. */
export const shadow = (shapes: string, elevation: number) => (
  <path
    d={shapes}
    fill="#00000040"
    stroke="none"
    transform={`translate(0 ${elevation})`}
    style={`filter:blur(${elevation}px)`}
  />
)
