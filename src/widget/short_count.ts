/** For a badge, which has room for two digits. */
export const shortCount = (count: number): string => (count > 99 ? '⋯' : `${count}`)
