/** Colours are written 0xAARRGGBB, as the server sends them. */
export function toCssColor(argb: number): string {
  const hex = argb.toString(16).padStart(8, '0')
  return `#${hex.slice(2)}${hex.slice(0, 2)}`
}

const unreadableColor = '#c1c4c0'

/** A colour as people have in place of a picture: "0xFF3366CC". One that can't be read is grey. */
export const stringToColor = (text: string): string =>
  /^0x[0-9a-f]{8}$/i.test(text) ? toCssColor(Number(text)) : unreadableColor
