import { page } from '../../../navigation/page_state'
import { useObjectUrl } from '../../../widget/pictures/use_object_url'
import { ProgressRing } from '../../../widget/waiting/progress_ring'
import { ImageErrorTip } from '../../../widget/pictures/error_tips'
import { ImageDetailPageState } from './image_detail_page_state'
import { BrokenPicture, CloseArea, FullPicture, SaveButton, ViewerBar } from './viewer_parts'
import styles from './viewers.module.css'

/** One picture: its small version at once, the large one in its place when that is on the phone. */
export const ImageDetailPage = page(ImageDetailPageState, ({ state }) => {
  const { imageBytes, thumbnailPath, largePath, bottomWidget } = state.args
  const isReady = state.status === 'ready'
  const close = () => state.pop()
  if (imageBytes) return <PictureInMemory bytes={imageBytes} onTap={close} />
  return (
    <main class={styles.viewer}>
      <FullPicture url={isReady ? largePath : thumbnailPath} isPreview={!isReady} onTap={close} />
      {!isReady && (
        <div class={styles.middle}>
          <Notice state={state} />
        </div>
      )}
      <div class={styles.bottom}>
        <ViewerBar onClose={close}>
          {bottomWidget}
          {isReady && <SaveButton url={largePath} onTap={() => void state.saveFile()} />}
        </ViewerBar>
      </div>
    </main>
  )
})

function Notice({ state: { errorResponse, status, progress } }: { state: ImageDetailPageState }) {
  if (errorResponse) return <ImageErrorTip response={errorResponse} />
  if (status === 'looking') return null
  return status === 'failed' ? (
    <BrokenPicture />
  ) : (
    <span class={styles.progress}>
      <ProgressRing value={progress} size={26} strokeWidth={2.5} track="#fff3" label="加载进度" />
    </span>
  )
}

function PictureInMemory({ bytes, onTap }: { bytes: Uint8Array; onTap: () => void }) {
  const url = useObjectUrl(bytes)
  return (
    <main class={styles.viewer}>
      <CloseArea onTap={onTap} />
      <div class={styles.middle}>
        <img src={url} alt="图片" />
      </div>
    </main>
  )
}
