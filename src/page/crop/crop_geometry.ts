export interface Size {
  width: number
  height: number
}
export interface Rect extends Size {
  left: number
  top: number
}
/** How the picture lies: its scale about the middle of the screen, and its shift from there. */
export interface Placing {
  scale: number
  x: number
  y: number
}

/** Between the window and the screen's nearer sides. */
const margin = 20

/** What will be cut out: a square in the middle of the screen. */
export function getCropRect({ width, height }: Size): Rect {
  const side = Math.min(width, height) - 2 * margin
  return { left: (width - side) / 2, top: (height - side) / 2, width: side, height: side }
}

/** Where the picture lies on the screen. At scale 1 it is fitted whole. */
export function getImageRect(screen: Size, picture: Size, { scale, x, y }: Placing): Rect {
  const fit = Math.min(screen.width / picture.width, screen.height / picture.height)
  const width = picture.width * fit * scale
  const height = picture.height * fit * scale
  return { left: x + (screen.width - width) / 2, top: y + (screen.height - height) / 2, width, height }
}

/** The scale at which the picture's shorter side spans that of the screen. */
export function coveringScale(screen: Size, picture: Size): number {
  const { width, height } = getImageRect(screen, picture, { scale: 1, x: 0, y: 0 })
  return Math.min(screen.width, screen.height) / Math.min(width, height)
}

/** Rounding must not forbid a picture that just covers the window. */
const tolerance = 1e-6

/** Whether the picture covers the whole window. */
export function isCropValid(image: Rect, crop: Rect): boolean {
  return (
    image.left <= crop.left + tolerance &&
    image.top <= crop.top + tolerance &&
    image.left + image.width >= crop.left + crop.width - tolerance &&
    image.top + image.height >= crop.top + crop.height - tolerance
  )
}

/** The part of the picture under the window, in the picture's own pixels. */
export function sourceRect(picture: Size, image: Rect, crop: Rect): Rect {
  const pixels = picture.width / image.width
  return {
    left: (crop.left - image.left) * pixels,
    top: (crop.top - image.top) * pixels,
    width: crop.width * pixels,
    height: crop.height * pixels,
  }
}
