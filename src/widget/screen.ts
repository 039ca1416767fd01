const designWidth = 375

/**
 * What one unit of layout is on this screen, in the pixels of pointer positions and `getBoundingClientRect`. A page that
 * has no width for a moment has lengths all the same: a list that compares them would be drawn without end.
 */
export function unit(): number {
  return Math.min(1, innerWidth / designWidth) || 1
}

/** A length measured on the screen, in units. */
export const toUnits = (pixels: number) => pixels / unit()

/**
 * The zoom makes fractions of a list's offsets, while its sizes are rounded: so near to its edge, in units, it stands
 * there.
 */
export const edgeSlack = 2

/** As `--column` in the styles. */
const columnWidth = 430

/** How wide the app is, in units. */
export const screenWidth = () => Math.min(columnWidth, toUnits(innerWidth))
