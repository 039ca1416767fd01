const designWidth = 375

/** What one unit of layout is on this screen, in the pixels of pointer positions and `getBoundingClientRect`. */
export function unit(): number {
  return Math.min(1, innerWidth / designWidth)
}

/** A length measured on the screen, in units. */
export const toUnits = (pixels: number) => pixels / unit()

/** As `--column` in the styles. */
const columnWidth = 430

/** How wide the app is, in units. */
export const screenWidth = () => Math.min(columnWidth, toUnits(innerWidth))
