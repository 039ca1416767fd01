import { type CustomTextStyle, TextAlign } from './custom_text_style'
import { graphemesOf } from './graphemes'

// The one layout of a text over a video: its frame, its raster and its measures all go by it.

/** Between a text and the edges of its box. */
export const textPaddingHorizontal = 10
export const textPaddingVertical = 8
/** As a part of the font size. */
const lineHeight = 1.2

/**
 * Texts are measured at this size and scaled to any other. Preparing a font for a new size takes many times longer
 * than measuring, and a finger that resizes a box tries dozens.
 */
const measuredSize = 100
/** A box that was made for a line must hold it, whatever rounding does. */
const tolerance = 0.01

let ruler: OffscreenCanvasRenderingContext2D | undefined

function widthOf(text: string, style: CustomTextStyle, fontSize: number): number {
  ruler ??= new OffscreenCanvas(1, 1).getContext('2d')!
  ruler.textRendering = 'geometricPrecision'
  ruler.font = style.fontAt(measuredSize)
  return (ruler.measureText(text).width * fontSize) / measuredSize
}

const endsInWord = /[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}\p{Mark}\d']$/u
const beginsNoLine = /^[\s,.!?;:%)\]，。！？；：、）》」』】”’…]/u
const endsNoLine = /[([（《「『【“‘]$/u

/** The pieces between which a line may end: words, and single Chinese characters with their punctuation. */
function wordsOf(text: string): string[] {
  const words: string[] = []
  for (const next of graphemesOf(text)) {
    const last = words.at(-1)
    const sticks =
      last &&
      (beginsNoLine.test(next) || endsNoLine.test(last) || (endsInWord.test(last) && endsInWord.test(next)))
    if (sticks) words[words.length - 1] += next
    else words.push(next)
  }
  return words
}

function breakLines(text: string, fits: (line: string) => boolean): string[] {
  const lines = ['']
  const pieces = wordsOf(text).flatMap(word => (fits(word.trimEnd()) ? word : graphemesOf(word)))
  for (const piece of pieces) {
    const last = lines.at(-1)!
    if (!last || !piece.trim() || fits((last + piece).trimEnd())) lines[lines.length - 1] += piece
    else lines.push(piece)
  }
  return lines.map(line => line.trimEnd())
}

const linesOf = (text: string, style: CustomTextStyle, fontSize: number, room: number) =>
  breakLines(text, line => widthOf(line, style, fontSize) <= room + tolerance)

/** A piece of text and where it stands in its box: `x` is its left end, `y` the middle of its line. */
export interface TextRun {
  text: string
  x: number
  y: number
}

/** How much of a line's spare room lies before it. */
const leadingRoom: { [align in TextAlign]?: number } = {
  [TextAlign.center]: 0.5,
  [TextAlign.right]: 1,
  [TextAlign.end]: 1,
}

export function layOutText(text: string, style: CustomTextStyle, boxWidth: number): TextRun[] {
  const { fontSize, textAlign } = style
  const room = boxWidth - 2 * textPaddingHorizontal
  const lines = linesOf(text, style, fontSize, room)
  return lines.flatMap((line, row) => {
    const y = textPaddingVertical + (row + 0.5) * lineHeight * fontSize
    const spare = Math.max(0, room - widthOf(line, style, fontSize))
    const words = textAlign === TextAlign.justify && row < lines.length - 1 ? wordsOf(line) : [line]
    let x = textPaddingHorizontal + spare * (leadingRoom[textAlign] ?? 0)
    return words.map(word => {
      const run = { text: word, x, y }
      x += widthOf(word, style, fontSize) + spare / (words.length - 1)
      return run
    })
  })
}

/** The box that holds a text on one line. */
export const singleLineTextSize = (text: string, style: CustomTextStyle) => ({
  width: Math.max(1, widthOf(text, style, style.fontSize)) + 2 * textPaddingHorizontal,
  height: lineHeight * style.fontSize + 2 * textPaddingVertical,
})

/** The box that holds a text on as many lines as it takes within that width. */
export function textSizeWithin(maxWidth: number, text: string, style: CustomTextStyle) {
  const { width, height } = singleLineTextSize(text, style)
  if (width <= maxWidth) return { width, height }
  const lines = linesOf(text, style, style.fontSize, maxWidth - 2 * textPaddingHorizontal)
  return { width: maxWidth, height: height + (lines.length - 1) * lineHeight * style.fontSize }
}

/** The largest whole font size at which the lines of a text are lower than the room in a box; 0 when there is none. */
export function fitFontSize(text: string, style: CustomTextStyle, width: number, height: number): number {
  const room = Math.trunc(height - 2 * textPaddingVertical)
  const fits = (size: number) =>
    Math.trunc(linesOf(text, style, size, width - 2 * textPaddingHorizontal).length * lineHeight * size) <
    room
  let [fitting, tooLarge] = [0, room]
  while (tooLarge - fitting > 1) {
    const size = (fitting + tooLarge) >> 1
    if (fits(size)) fitting = size
    else tooLarge = size
  }
  return fitting
}
