import { useLayoutEffect, useRef } from 'preact/hooks'
import { savePicture } from '../../../manager/files/save_to_gallery'
import { page, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { DarkPageState } from '../../../widget/dark_page_state'
import { whilePresent } from '../../../widget/gestures/while_present'
import { FullPicture, PictureSpinner, SaveButton, ViewerBar } from './viewer_parts'
import styles from './viewers.module.css'

class GalleryPageState extends DarkPageState<ArgsOf<'/gallery'>> {
  /** Of the picture on screen. */
  @state accessor index = 0

  override initState() {
    super.initState()
    this.index = this.args.index
  }
}

/** Several pictures, one a page. */
export const GalleryPage = page(GalleryPageState, ({ state }) => {
  const { urls } = state.args
  const url = urls[state.index] ?? ''
  return (
    <main class={styles.viewer}>
      <Pager state={state} />
      <div class={styles.bottom}>
        <ViewerBar onClose={() => state.pop()}>
          {urls.length > 1 && (
            <span class={styles.pagination}>
              {state.index + 1}/{urls.length}
            </span>
          )}
          <SaveButton url={url} onTap={() => void savePicture(url)} />
        </ViewerBar>
      </div>
    </main>
  )
})

function Pager({ state }: { state: GalleryPageState }) {
  const pager = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    pager.current!.scrollLeft = state.index * pager.current!.clientWidth
  }, [])
  const follow = whilePresent(({ scrollLeft, clientWidth }) => {
    const index = Math.round(scrollLeft / clientWidth)
    if (index !== state.index) state.index = index
  })
  return (
    <div ref={pager} class={styles.pager} onScroll={follow}>
      {state.args.urls.map((url, index) => (
        <div key={index}>
          <PictureSpinner />
          <FullPicture url={url} onTap={() => state.pop()} />
        </div>
      ))}
    </div>
  )
}
