/** Colours are written 0xAARRGGBB, as the server sends them. */
export function toCssColor(argb: number): string {
  const hex = argb.toString(16).padStart(8, '0')
  return `#${hex.slice(2)}${hex.slice(0, 2)}`
}
