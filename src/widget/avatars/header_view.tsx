import { useMemo } from 'preact/hooks'

export interface FaceColors {
  /** The pupils. */
  eyeColor: string
  bodyColor: string
  /** The disc. */
  backgroundColor: string
  lineColor: string
}

interface HeaderViewProps extends FaceColors {
  size: number
  /** In parts of the size. */
  lineWidth?: number
}

/** The drawn face that stands in for a missing avatar. */
export const HeaderView = ({ size, lineWidth, ...colors }: HeaderViewProps) => (
  <img
    src={useMemo(() => faceUrl(colors, lineWidth), [...Object.values(colors), lineWidth])}
    width={size}
    height={size}
    alt=""
  />
)

/** A picture rather than elements: lists show dozens of faces, most of them alike. */
export function faceUrl(
  { eyeColor, bodyColor, backgroundColor, lineColor }: FaceColors,
  lineWidth = 0.04,
): string {
  const eyes = (radius: number) =>
    [32, 68].map(
      x =>
        `M${x - radius} 45a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0-${2 * radius} 0`,
    )
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" stroke="${lineColor}"` +
    ` stroke-width="${lineWidth * 100}" stroke-linecap="round">` +
    `<defs><linearGradient id="g"><stop offset=".5" stop-color="${bodyColor}"/>` +
    '<stop offset="1" stop-color="#fff"/></linearGradient>' +
    '<clipPath id="c"><circle cx="50" cy="50" r="50"/></clipPath></defs><g clip-path="url(#c)">' +
    `<path d="M0 0H100V100H0Z" fill="${backgroundColor}" stroke="none"/>` +
    '<ellipse cx="50" cy="75" rx="40" ry="33.75" fill="url(#g)"/>' +
    `<path d="${eyes(14).join('')}" fill="#fff"/><path d="${eyes(6).join('')}" fill="${eyeColor}"/>` +
    `<path d="M51.25 53.5a1.25 .5 0 0 1-2.5 0" fill="none" stroke-width="${lineWidth * 75}"/></g></svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}
