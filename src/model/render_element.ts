import { CustomTextStyle } from './custom_text_style'
import { CustomImagePainter, CustomTextPainter, type Size } from './element_painters'
import { AnimationType, FilterType, RenderElementType } from './enum/editor'
import { double, type Field, flag, indexOf, integer, JsonRecord, map, readKey, text } from './json'
import { rasterise } from './raster'
import { fitFontSize, singleLineTextSize, textSizeWithin } from './text_layout'

export interface Point {
  x: number
  y: number
}

/** An object of numbers, each 0 where it is missing. */
function numbers<Key extends string>(...keys: Key[]): Field<Record<Key, number>> {
  const read = (json = {}) =>
    Object.fromEntries(keys.map(key => [key, readKey(json, key, double())])) as Record<Key, number>
  return { absent: () => read(), read: (value, key) => read(map().read(value, key)), write: read }
}

const style: Field<CustomTextStyle | undefined> = {
  absent: () => CustomTextStyle.fromJson({}),
  read: value => CustomTextStyle.fromJson(value),
  write: value => value?.toJson() ?? {},
}

const bytes: Field<Uint8Array | undefined> = {
  absent: () => undefined,
  read: value => (value instanceof Uint8Array ? value : undefined),
  write: value => value ?? null,
}

/**
 * A text, picture, sound or filter laid over an edited video. Times are whole microseconds; places and lengths are
 * units on the square canvas, from its top left corner.
 */
export class RenderElement extends JsonRecord {
  id = ''
  type = RenderElementType.Text
  text = ''
  textStyle: CustomTextStyle | undefined
  imagePath = ''
  /** On the video's time line. */
  start = 0
  /** Of anything but a sound: see `length`. */
  duration = 0
  /** The top left corner of the box before it is turned. */
  position: Point = { x: 0, y: 0 }
  size: Size = { width: 0, height: 0 }
  /** In radians, clockwise about the middle of the box. */
  rotation = 0
  audioPath = ''
  audioName = ''
  /** How long the whole file is, and the part of it that is used. */
  audioTime = 0
  cutStart = 0
  cutDuration = 0
  filterType = FilterType.None
  volume = 1
  speed = 1
  row = 0
  /** The raster of a text or picture. */
  data: Uint8Array | undefined
  /** The file of a picture. It doesn't travel: whoever keeps an element that came back must put it in again. */
  byteArray: Uint8Array<ArrayBuffer> | undefined
  /** The bare samples of a voice-over. */
  pcmPath = ''
  animationType = AnimationType.NONE
  /** It spans the whole video, however long that becomes. */
  isAutoFit = false

  static override fields = this.table<RenderElement, 'byteArray'>({
    id: text(),
    type: indexOf(RenderElementType),
    text: text(),
    textStyle: style,
    imagePath: text(),
    start: integer(),
    duration: integer(),
    position: numbers('x', 'y'),
    size: numbers('width', 'height'),
    rotation: double(),
    audioPath: text(),
    audioName: text(),
    audioTime: integer(),
    cutStart: integer(),
    cutDuration: integer(),
    filterType: indexOf(FilterType),
    volume: double(),
    speed: double(),
    row: integer(),
    data: bytes,
    pcmPath: text(),
    animationType: indexOf(AnimationType),
    isAutoFit: flag(),
  })

  static singleLineTextSize = singleLineTextSize
  static textSizeWithin = textSizeWithin
  static fitFontSize = fitFontSize
  static loadImage = (file: Uint8Array<ArrayBuffer>) => createImageBitmap(new Blob([file]))

  /** Music or a voice-over. */
  get isSound() {
    return this.type === RenderElementType.Music || this.type === RenderElementType.Audio
  }

  /** A text or a picture. */
  get hasBox() {
    return this.type === RenderElementType.Text || this.type === RenderElementType.Image
  }

  /** How long it is on the time line. */
  get length() {
    return this.isSound ? Math.trunc(this.cutDuration / (this.speed || 1)) : this.duration
  }

  /** Style, position, size and bytes are shared with the copy: replace them, don't change them. */
  copyWith(changes: Partial<RenderElement> = {}): RenderElement {
    return Object.assign(new RenderElement(), this, changes)
  }

  /** Fills `data` with a text or picture as it is at the call. */
  async generateData() {
    const { type, size, textStyle, byteArray } = this
    if (type === RenderElementType.Text) {
      if (!textStyle) throw new Error('A text without a style has no raster')
      this.data = rasterise(size, context => CustomTextPainter.drawText(context, size, this.text, textStyle))
    }
    if (type === RenderElementType.Image) {
      if (!byteArray) throw new Error('A picture without its file has no raster')
      const image = await RenderElement.loadImage(byteArray)
      this.data = rasterise(size, context => CustomImagePainter.drawImage(context, size, image))
      image.close()
    }
  }
}

/** What has happened to an element. */
export enum ElementEditAction {
  Add,
  Delete,
  Copy,
  Rotate,
  Resize,
  Translate,
  Focus,
  Unfocus,
  Drag,
  Update,
  InitData,
  Split,
  Speed,
  Volume,
  Animation,
}
