import { double, type Field, indexOf, integer, JsonRecord, text } from './json'

export enum TextAlign {
  left,
  right,
  center,
  justify,
  start,
  end,
}

/** Colours are numbers: 0xAARRGGBB. */
export const transparent = 0x00000000
const black = 0xff000000
const white = 0xffffffff

export const systemFontName = '系统字体'
/** What a style without a family reads back as. */
const defaultFamily = 'PingFangBold'
/** As the body's in the styles. */
const systemFamilies = '"PingFang SC", "Noto Sans SC", "Noto Sans CJK SC", system-ui, sans-serif'

const family: Field<string | undefined> = { ...text(defaultFamily), write: name => name ?? null }

/** How a text over a video looks. */
export class CustomTextStyle extends JsonRecord {
  color = black
  strokeColor = transparent
  backgroundColor = transparent
  shadowColor = transparent
  fontSize = 20
  /** From 0 for 100 to 8 for 900. Only kept: a text is always drawn in the heaviest. */
  fontWeight = 3
  textAlign = TextAlign.left
  /** The name under which a downloaded font has been registered. */
  fontFamily: string | undefined

  static override fields = this.table<CustomTextStyle>({
    color: integer(black),
    strokeColor: integer(black),
    backgroundColor: integer(black),
    shadowColor: integer(black),
    fontSize: double(20),
    fontWeight: integer(),
    textAlign: indexOf(TextAlign),
    fontFamily: family,
  })

  copyWith(changes: Partial<CustomTextStyle> = {}): CustomTextStyle {
    return Object.assign(new CustomTextStyle(), this, changes)
  }

  /** What the user knows its font as. */
  get familyName(): string {
    return !this.fontFamily || this.fontFamily === defaultFamily ? systemFontName : this.fontFamily
  }

  /** For `font` of a canvas or of CSS. A text must look the same before and after its way to the phone and back. */
  fontAt(fontSize: number): string {
    const { familyName } = this
    const isSystem = familyName === systemFontName
    return `900 ${fontSize}px ${isSystem ? '' : `${JSON.stringify(familyName)}, `}${systemFamilies}`
  }
}

/** The text editor's palette. */
export const AppColors = {
  colors: [
    transparent,
    white,
    black,
    0xff333333,
    0xff666666,
    0xff999999,
    0xff00bfff,
    0xff00ced1,
    0xff00ff00,
    0xffadff2f,
    0xffffff00,
    0xffffd700,
    0xffffa500,
    0xffff8c00,
    0xffff69b4,
    0xffff1493,
    0xffdc143c,
    0xffff00ff,
    0xff8a2be2,
    0xff7b68ee,
    0xff4169e1,
    0xff6495ed,
  ],
}

const [red, amber, cyan, teal] = [0xfff82045, 0xffffc107, 0xff00bcd4, 0xff009688]
const outlined = (color: number, strokeColor: number) => CustomTextStyle.of({ color, strokeColor })
const none = outlined(white, transparent)

/** The text editor's ready-made styles. Shared by all: change a copy. */
export const AppTextStyles = {
  none,
  whiteBlack: outlined(black, white),
  templates: [
    none,
    outlined(black, white),
    outlined(white, black),
    ...[red, amber, cyan, teal].map(color => outlined(color, white)),
    ...[red, amber, cyan, teal].map(color => outlined(color, black)),
    ...[white, red, amber, teal].map(backgroundColor => CustomTextStyle.of({ backgroundColor })),
  ],
}
