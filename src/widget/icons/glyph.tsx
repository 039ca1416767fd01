import styles from './custom_icon.module.css'

// In a square of 24, with lines 2 wide and round ends.

const ring = 'M3 12a9 9 0 1 0 18 0a9 9 0 1 0 -18 0Z'
const frame = 'M5 4H19Q20 4 20 5V19Q20 20 19 20H5Q4 20 4 19V5Q4 4 5 4Z'

const outlines = {
  done: 'M5.5 12.5L9.5 16.5L18.5 7.5',
  close: 'M6.5 6.5L17.5 17.5M17.5 6.5L6.5 17.5',
  add: 'M12 6V18M6 12H18',
  remove: 'M6 12H18',
  arrowBack: 'M19 12H5.5M11.5 6L5.5 12L11.5 18',
  arrowForward: 'M5 12H18.5M12.5 6L18.5 12L12.5 18',
  chevronRight: 'M10 7L15 12L10 17',
  chevronUp: 'M7 14L12 9L17 14',
  chevronDown: 'M7 10L12 15L17 10',
  asterisk: 'M12 4V20M5 8L19 16M19 8L5 16',
  unfoldMore: 'M8 8.5L12 4.5L16 8.5M8 15.5L12 19.5L16 15.5',
  unfoldLess: 'M8 5L12 9L16 5M8 19L12 15L16 19',
  doubleChevronUp: 'M7 11L12 6L17 11M7 17.5L12 12.5L17 17.5',
  doubleChevronDown: 'M7 6.5L12 11.5L17 6.5M7 13L12 18L17 13',
  errorOutline: ring + 'M12 7.5V12.5M12 16.2V16.3',
  info: ring + 'M12 11.5V16.5M12 7.7V7.8',
  help: ring + 'M9.5 9.7A2.5 2.5 0 1 1 13 12Q12 12.5 12 13.5M12 16.7V16.8',
  at: 'M8.5 12a3.5 3.5 0 1 0 7 0a3.5 3.5 0 1 0 -7 0ZM15.5 8.5V13A2.5 2.5 0 0 0 20.5 13V12A8.5 8.5 0 1 0 16 19.5',
  bell: 'M6.5 10A5.5 5.5 0 0 1 17.5 10V14L19.5 17H4.5L6.5 14ZM10.5 20.5H13.5',
  bellOff: 'M6.5 9.5V14L4.5 17H14M9.5 5A5.5 5.5 0 0 1 17.5 10V13M10.5 20.5H13.5M4 4L20 20',
  block: ring + 'M5.7 5.7L18.3 18.3',
  download: 'M12 4.5V15M7.5 10.5L12 15L16.5 10.5M5.5 19.5H18.5',
  cloudDownload:
    'M7 19A4.5 4.5 0 0 1 6.3 10A6 6 0 0 1 17.7 10.7A4.2 4.2 0 0 1 17.5 19ZM12 10V15.5M9.7 13.2L12 15.5L14.3 13.2',
  exit: 'M10 4H5Q4 4 4 5V19Q4 20 5 20H10M9.5 12H20M16 8L20 12L16 16',
  refresh: 'M18.5 15A7 7 0 1 1 17 7L19 9M19 4.5V9H14.5',
  photo: frame + 'M7 16.5L10 12.5L12 15L14.5 11.5L17.5 16.5Z',
  brokenImage: frame + 'M4 13L8 9L12 13L16 9L20 13',
  home: 'M4 10.5L12 4L20 10.5V19Q20 20 19 20H5Q4 20 4 19ZM12 13.5V16.5',
  star: 'M12 3.5L14.7 9L20.7 9.9L16.3 14.1L17.4 20.1L12 17.3L6.6 20.1L7.7 14.1L3.3 9.9L9.3 9Z',
  feedback:
    'M5 4.5H19Q20.5 4.5 20.5 6V15.5Q20.5 17 19 17H11.5L7.5 20.5V17H5Q3.5 17 3.5 15.5V6Q3.5 4.5 5 4.5ZM8 9H16M8 12.5H13',
  thumbUp:
    'M8 10.5L11.5 4Q14.5 4 14 7L13.5 9.5H18.5Q20.8 9.5 20.3 11.8L19 18.3Q18.6 20 17 20H4V10.5ZM8 10.5V20',
  phone: 'M8 3H16Q17.5 3 17.5 4.5V19.5Q17.5 21 16 21H8Q6.5 21 6.5 19.5V4.5Q6.5 3 8 3ZM11 17.5H13',
  lightBulb: 'M9 16.5A6.5 6.5 0 1 1 15 16.5V18H9ZM10 21.5H14',
  globe: ring + 'M3 12H21M12 3Q5.5 12 12 21Q18.5 12 12 3',
  headset: 'M4 18V12A8 8 0 0 1 20 12V18Q20 20 18 20H16V14H20M4 14H8V20H6Q4 20 4 18',
  scissors:
    'M4 17.5a2.7 2.7 0 1 0 5.4 0a2.7 2.7 0 1 0 -5.4 0ZM14.6 17.5a2.7 2.7 0 1 0 5.4 0a2.7 2.7 0 1 0 -5.4 0ZM8.5 15.3L17 4M15.5 15.3L7 4',
  clock: ring + 'M12 7V12L15.5 14',
  undo: 'M8.5 5L4.5 9L8.5 13M4.5 9H14.5A5 5 0 0 1 14.5 19H8',
  upload: 'M12 15V4.5M7.5 9L12 4.5L16.5 9M5.5 19.5H18.5',
  sparkle: 'M11 5Q12 12 19 13Q12 14 11 21Q10 14 3 13Q10 12 11 5ZM19 3V7M17 5H21',
  alignLeft: 'M4 5H20M4 9.7H14M4 14.3H20M4 19H14',
  alignRight: 'M4 5H20M10 9.7H20M4 14.3H20M10 19H20',
  alignCenter: 'M4 5H20M7.5 9.7H16.5M4 14.3H20M7.5 19H16.5',
  alignJustify: 'M4 5H20M4 9.7H20M4 14.3H20M4 19H20',
  checkCircle: ring + 'M8 12.3L10.8 15L16 9.5',
  sun: 'M8 12a4 4 0 1 0 8 0a4 4 0 1 0 -8 0ZM12 2.5V4.5M12 19.5V21.5M2.5 12H4.5M19.5 12H21.5M5.3 5.3L6.7 6.7M17.3 17.3L18.7 18.7M5.3 18.7L6.7 17.3M17.3 6.7L18.7 5.3',
  networkError: 'M6 19A9 9 0 1 1 18 19M8.3 14.5A5 5 0 1 1 15.7 14.5M12 10V14.5M12 18.4V18.5',
}

const dot = (x: number, y: number) => `M${x - 1} ${y}a1 1 0 1 0 2 0a1 1 0 1 0 -2 0Z`

const solids = {
  play: 'M9 7L17 12L9 17Z',
  pause: 'M7 6H9V18H7ZM15 6H17V18H15Z',
  skipPrevious: 'M17 7L10 12L17 17ZM7 7V17',
  skipNext: 'M7 7L14 12L7 17ZM17 7V17',
  playList: 'M4 7H17M4 12H13M4 17H10M16 14L20.5 17L16 20Z',
  moreHoriz: dot(6, 12) + dot(12, 12) + dot(18, 12),
  share: 'M6 12L17.5 5.5M6 12L17.5 18.5' + dot(6, 12) + dot(17.5, 5.5) + dot(17.5, 18.5),
  // The hole is drawn wider than it looks: half of the line lies in it.
  error: ring + 'M10 6H14V14H10ZM10 14H14V18H10Z',
  quote: 'M6 8H9V12L7.5 16H6L7 12H6ZM15 8H18V12L16.5 16H15L16 12H15Z',
}

export type GlyphName = keyof typeof outlines | keyof typeof solids

const shapes: Record<GlyphName, string> = { ...outlines, ...solids }
export const glyphNames = Object.keys(shapes) as GlyphName[]

/** A standard sign with round strokes, for places that ask for no `IconType` of their own. */
export const Glyph = ({
  name,
  size,
  color = 'currentColor',
}: {
  name: GlyphName
  size: number
  color?: string
}) => (
  <svg class={styles.icon} width={size} height={size} viewBox="0 0 24 24" aria-hidden="true">
    <path
      d={shapes[name]}
      stroke={color}
      stroke-width="2"
      fill={name in solids ? color : 'none'}
      fill-rule="evenodd"
    />
  </svg>
)
