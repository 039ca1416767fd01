import type { ComponentChildren } from 'preact'
import { Glyph } from '../../../widget/icons/glyph'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { ProgressRing } from '../../../widget/waiting/progress_ring'
import { Spinner } from '../../../widget/waiting/spinner'
import { useDownload } from '../../../widget/use_download'
import styles from './viewers.module.css'

/** Closes a viewer at a tap anywhere. It fills its place, under whatever comes after it. */
export const CloseArea = ({ onTap }: { onTap: () => void }) => (
  <button class={styles.closeArea} aria-label="返回" onClick={onTap} />
)

/** Turns in the middle of its place until a picture is there. */
export const PictureSpinner = () => (
  <span class={styles.spinner}>
    <Spinner size={20} color="#fff" track="#fff3" />
  </span>
)

export const BrokenPicture = () => (
  <span class={styles.progress} role="img" aria-label="图片加载失败">
    <Glyph name="brokenImage" size={26} />
    图片加载失败
  </span>
)

interface FullPictureProps {
  url: string
  /** Another one comes in its place. Only that one tells whether it has failed. */
  isPreview?: boolean
  onTap: () => void
}

/** A picture as wide as the screen, which scrolls when it is higher. */
export const FullPicture = ({ url, isPreview, onTap }: FullPictureProps) => (
  <div class={styles.scroller}>
    <div class={styles.content}>
      <CloseArea onTap={onTap} />
      <div>
        <CachedImage url={url} alt="图片" failure={!isPreview && <BrokenPicture />} />
      </div>
    </div>
  </div>
)

/** Along the bottom of a viewer: its close button, then what else it offers. */
export const ViewerBar = ({ onClose, children }: { onClose: () => void; children: ComponentChildren }) => (
  <footer class={styles.bar}>
    <button class={styles.round} aria-label="关闭" onClick={onClose}>
      <Glyph name="close" size={18} />
    </button>
    {children}
  </footer>
)

/** Wears a ring while `url` is being fetched in order to be saved. */
export function SaveButton({ url, onTap }: { url: string; onTap: () => void }) {
  const share = useDownload(url)
  const isFetching = share !== undefined
  return (
    <button
      class={`${styles.round} ${styles.save}`}
      aria-label={isFetching ? '取消保存' : '保存'}
      onClick={onTap}
    >
      <Glyph name="download" size={18} />
      {isFetching && <ProgressRing value={share} size={32} strokeWidth={2} label="下载进度" />}
    </button>
  )
}
