import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { CommonPlugin } from '../../../channel/common_plugin'
import { type Context2D, CustomImagePainter, CustomTextPainter } from '../../../model/element_painters'
import { ElementEditAction, RenderElement } from '../../../model/render_element'
import { showErrorSnackBar } from '../../../utils/message'
import { Spinner } from '../../../widget/waiting/spinner'
import { editElement } from '../element_edits'
import styles from './element.module.css'

type Props = { element: RenderElement }

/** Paints in units, as sharp as the screen is; again when the size or `look` changes. */
function Painted({ element, look, paint }: Props & { look: unknown[]; paint: (context: Context2D) => void }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const { width, height } = element.size
  useLayoutEffect(() => {
    Object.assign(canvas.current!, { width: width * devicePixelRatio, height: height * devicePixelRatio })
    const context = canvas.current!.getContext('2d')!
    context.scale(devicePixelRatio, devicePixelRatio)
    paint(context)
  }, [width, height, ...look])
  return <canvas ref={canvas} class={styles.content} />
}

export function InnerTextView({ element }: Props) {
  const { size, text, textStyle } = element
  const paint = (context: Context2D) => CustomTextPainter.drawText(context, size, text, textStyle!)
  return <Painted element={element} look={[text, textStyle]} paint={paint} />
}

/** Reads the picture's file, and hands it to the document if that lacks it. */
export function InnerImageView({ element }: Props) {
  const [image, setImage] = useState<ImageBitmap>()
  // It may be moved while its file is read.
  const latest = useRef(element)
  latest.current = element

  useEffect(() => {
    const load = async () => {
      const { byteArray } = element.byteArray ? element : await CommonPlugin.getImageInfo(element.imagePath)
      setImage(await RenderElement.loadImage(byteArray!))
      if (!element.byteArray) editElement(ElementEditAction.InitData, latest.current.copyWith({ byteArray }))
    }
    load().catch(() => {
      showErrorSnackBar('图片加载失败')
      editElement(ElementEditAction.Delete, element)
    })
  }, [])
  useEffect(() => () => image?.close(), [image])

  if (image) {
    const paint = (context: Context2D) => CustomImagePainter.drawImage(context, element.size, image)
    return <Painted element={element} look={[image]} paint={paint} />
  }
  if (element.byteArray) return null
  return (
    <span class={styles.loading}>
      <Spinner size={25} color="#fff" track="#bdbdbd" />
    </span>
  )
}
