import { cssColor } from './color'
import { type CustomTextStyle, transparent } from './custom_text_style'
import { layOutText } from './text_layout'

export interface Size {
  width: number
  height: number
}

/** Of a canvas on screen or of one that isn't. */
export type Context2D = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D

const cornerRadius = 5
const strokeWidth = 5
const shadowWidth = 4
/** The deviation that goes with a blur radius of 10. */
const shadowBlur = 6.3

export const CustomTextPainter = {
  /** Draws a text into a box at the origin: background, shadow, stroke and fill. */
  drawText(context: Context2D, { width, height }: Size, text: string, style: CustomTextStyle) {
    const runs = layOutText(text, style, width)
    const stroke = (color: number, lineWidth: number) => {
      Object.assign(context, { strokeStyle: cssColor(color), lineWidth })
      for (const run of runs) context.strokeText(run.text, run.x, run.y)
    }
    context.save()
    if (style.backgroundColor !== transparent) {
      context.beginPath()
      context.roundRect(0, 0, width, height, cornerRadius)
      context.fillStyle = cssColor(style.backgroundColor)
      context.fill()
      context.clip()
    }
    context.font = style.fontAt(style.fontSize)
    context.textRendering = 'geometricPrecision'
    context.textBaseline = 'middle'
    context.lineJoin = 'round'
    // A canvas casts no shadow of a transparent stroke, so the shadow is a blurred stroke of its own.
    if (style.shadowColor !== transparent) {
      context.filter = `blur(${shadowBlur * context.getTransform().a}px)`
      stroke(style.shadowColor, shadowWidth)
      context.filter = 'none'
    }
    stroke(style.strokeColor, strokeWidth)
    context.fillStyle = cssColor(style.color)
    for (const run of runs) context.fillText(run.text, run.x, run.y)
    context.restore()
  },
}

export const CustomImagePainter = {
  /** Stretches a picture over a box at the origin. */
  drawImage(context: Context2D, { width, height }: Size, image: CanvasImageSource) {
    context.imageSmoothingQuality = 'high'
    context.drawImage(image, 0, 0, width, height)
  },
}
