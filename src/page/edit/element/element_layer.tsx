import { useLayoutEffect } from 'preact/hooks'
import { showErrorSnackBar } from '../../../utils/message'
import { useRedraw } from '../../../widget/use_event'
import styles from './element.module.css'
import { ElementEditor } from './element_editor'
import type { RenderElementCanvas } from './render_element_canvas'

const refusePinch = ({ touches }: TouchEvent) => touches.length === 2 && showErrorSnackBar('请选中视频')

/** The document as it lies over the video. Without anything at the playhead, touches go through to the video. */
export function ElementLayer({ canvas }: { canvas: RenderElementCanvas }) {
  const redraw = useRedraw()
  useLayoutEffect(() => canvas.drawWith(redraw), [canvas])
  const { elements, selectedElementId, visible, ignorePointer } = canvas
  const takesTouches = visible && !ignorePointer && elements.some(element => canvas.isLive(element))
  return (
    <div class={styles.layer} inert={!takesTouches} onTouchStart={refusePinch}>
      {canvas.showSplitGrid && <div class={styles.guides} />}
      {elements
        .filter(({ hasBox }) => hasBox)
        .map(element => (
          <ElementEditor
            key={element.id}
            element={element}
            isSelected={element.id === selectedElementId}
            isHidden={!visible || !canvas.isLive(element)}
          />
        ))}
    </div>
  )
}
