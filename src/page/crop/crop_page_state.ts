import { showErrorSnackBar } from '../../utils/message'
import { screenPicture } from '../../utils/screen_picture'
import { PageState } from '../../navigation/page_state'
import type { ArgsOf } from '../../navigation/route_types'
import {
  coveringScale,
  getCropRect,
  getImageRect,
  isCropValid,
  type Placing,
  type Size,
  sourceRect,
} from './crop_geometry'

export interface Point {
  x: number
  y: number
}

/** What the next movement of the fingers is measured from. */
interface Gesture {
  /** Their middle when the picture last followed. */
  focus: Point
  /** How far apart they began. */
  span: number
  /** Since then. */
  zoom: number
}

/** In pixels, the side of what is cut out. */
const outputSide = 500

export class CropPageState extends PageState<ArgsOf<'/cropPhoto'>, Uint8Array> {
  /** The same picture as a file, and decoded. */
  file: Blob | undefined
  picture: ImageBitmap | undefined
  /** Told by the view, in whose units everything here is. */
  screen: Size = { width: 0, height: 0 }
  placing: Placing = { scale: 1, x: 0, y: 0 }
  #gesture: Gesture | undefined

  override initState() {
    void this.#load()
  }

  override dispose() {
    this.picture?.close()
  }

  get imageRect() {
    return this.picture && getImageRect(this.screen, this.picture, this.placing)
  }

  /** On a screen of another size the picture is placed anew, since the window has moved. */
  resize(screen: Size) {
    if (screen.width === this.screen.width && screen.height === this.screen.height) return
    this.screen = screen
    this.#placeAnew()
  }

  /** Called with all fingers whenever one comes or goes. */
  startGesture(fingers: Point[]) {
    this.#gesture = undefined
    if (fingers.length) this.updateGesture(fingers)
  }

  /** A gesture counts only near the window, so it begins where it gets there. */
  updateGesture(fingers: Point[]) {
    const focus = middle(fingers)
    if (!this.picture || !this.#isInCenter(focus)) return
    this.#gesture ??= { focus: { ...focus }, span: span(fingers), zoom: 1 }
    if (fingers.length > 1) this.#pinch(this.#gesture, span(fingers))
    else this.#pan(this.#gesture, focus)
    this.redraw()
  }

  /** Leaves with the part of the picture that the window shows. */
  async getCropImage() {
    const { picture, imageRect } = this
    if (!picture || !imageRect) return
    const { left, top, width, height } = sourceRect(picture, imageRect, getCropRect(this.screen))
    const canvas = new OffscreenCanvas(outputSide, outputSide)
    const context = canvas.getContext('2d')!
    context.imageSmoothingQuality = 'high'
    // What is transparent would show what lies beneath, such as the face of those who have no picture.
    context.fillStyle = '#fff'
    context.fillRect(0, 0, outputSide, outputSide)
    context.drawImage(picture, left, top, width, height, 0, 0, outputSide, outputSide)
    const png = await canvas.convertToBlob({ type: 'image/png' })
    this.pop(new Uint8Array(await png.arrayBuffer()))
  }

  async #load() {
    const file = await screenPicture(this.args.file).catch(() => undefined)
    const picture = file && (await createImageBitmap(file).catch(() => undefined))
    if (!this.mounted) return picture?.close()
    if (!picture) {
      showErrorSnackBar('无法打开这张图片')
      return this.pop()
    }
    this.file = file
    this.picture = picture
    this.#placeAnew()
  }

  #placeAnew() {
    if (this.picture) this.placing = { scale: coveringScale(this.screen, this.picture), x: 0, y: 0 }
    this.redraw()
  }

  /** A step that would uncover a part of the window is refused. */
  #place(change: Partial<Placing>): boolean {
    const placing = { ...this.placing, ...change }
    const isValid = isCropValid(getImageRect(this.screen, this.picture!, placing), getCropRect(this.screen))
    if (isValid) this.placing = placing
    return isValid
  }

  #pinch(gesture: Gesture, fingerSpan: number) {
    const zoom = fingerSpan / gesture.span
    if (this.#place({ scale: this.placing.scale + zoom - gesture.zoom })) gesture.zoom = zoom
  }

  /** Each axis on its own, so that the picture slides along an edge. */
  #pan({ focus: last }: Gesture, { x, y }: Point) {
    const { placing } = this
    if (this.#place({ x: placing.x + x - last.x })) last.x = x
    if (this.#place({ y: placing.y + y - last.y })) last.y = y
  }

  #isInCenter({ y }: Point): boolean {
    return Math.abs(y - this.screen.height / 2) < this.screen.width / 2
  }
}

const middle = (points: Point[]): Point => ({
  x: points.reduce((sum, { x }) => sum + x, 0) / points.length,
  y: points.reduce((sum, { y }) => sum + y, 0) / points.length,
})

/** How far the fingers are from their middle. */
function span(points: Point[]): number {
  const { x, y } = middle(points)
  return points.reduce((sum, point) => sum + Math.hypot(point.x - x, point.y - y), 0) || 1
}
