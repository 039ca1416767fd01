import type { Size } from '../../../model/element_painters'
import { type Point, RenderElement } from '../../../model/render_element'

// What a finger does to a text or picture. Lengths are units on the canvas, with y pointing down.

const smallestSide = 10
const fullTurn = 2 * Math.PI

/** As an element that is turned by `rotation` sees it. */
function inTurnedFrame({ x, y }: Point, rotation: number): Point {
  const [cos, sin] = [Math.cos(rotation), Math.sin(rotation)]
  return { x: x * cos + y * sin, y: y * cos - x * sin }
}

export const moved = (element: RenderElement, by: Point) =>
  element.copyWith({ position: { x: element.position.x + by.x, y: element.position.y + by.y } })

/** Its bottom right corner follows the finger; a text takes the largest letters that fit. */
export function resized(element: RenderElement, by: Point): RenderElement {
  const { x, y } = inTurnedFrame(by, element.rotation)
  const size = { width: element.size.width + x, height: element.size.height + y }
  if (Math.min(size.width, size.height) <= smallestSide) return element
  return element.text ? refitted(element.copyWith({ size })) : element.copyWith({ size })
}

/** A text with the font size that fills its box. */
export function refitted(element: RenderElement): RenderElement {
  const { text, textStyle, size } = element
  const fontSize = RenderElement.fitFontSize(text, textStyle!, size.width, size.height)
  return element.copyWith({ textStyle: textStyle!.copyWith({ fontSize }) })
}

/** The rotation at which the top right corner points at the finger, which is given from the middle of the box. */
export function rotationTowards(finger: Point, { width, height }: Size, startRotation: number): number {
  const { x, y } = inTurnedFrame(finger, startRotation)
  const turn = Math.atan2(x, -y) - Math.atan2(width, height)
  return startRotation + ((turn + fullTurn) % fullTurn)
}
