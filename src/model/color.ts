/** Colours are numbers, 0xAARRGGBB, as the server and the phone write them. */
export const cssColor = (color: number): string =>
  `#${(((color << 8) | (color >>> 24)) >>> 0).toString(16).padStart(8, '0')}`

const unreadableColor = '#c1c4c0'

/** A colour as people have in place of a picture: "0xFF3366CC". One that can't be read is grey. */
export const stringToColor = (text: string): string =>
  /^0x[0-9a-f]{8}$/i.test(text) ? cssColor(Number(text)) : unreadableColor
