/**
 * The round corners of one picture in a row of `count`, as in CSS: the row as a whole is round outside. The upper left
 * corner has a radius of its own.
 */
export function imageBorderRadius(index: number, count: number, first: number, others: number): string {
  const isAlone = count === 1
  // Rows are never longer than three; a longer one isn't a row.
  const isFirst = isAlone || index === 0 || count > 3
  const isLast = isAlone || (!isFirst && index >= count - 1)
  const corners = [isFirst && first, isLast && others, isLast && others, isFirst && others]
  return corners.map(radius => `${radius || 0}px`).join(' ')
}
