import type { ComponentChildren } from 'preact'
import { stringToColor } from '../../model/color'
import { CachedImage, isColorText } from './cached_image'
import styles from './blurred_picture.module.css'

interface BlurredPictureProps {
  /** A picture, or a colour text. */
  picture: string
  /** In units. The property `--sharpness` (0 to 1) takes it away. */
  blur: number
  /** Lies over the picture and is blurred with it. */
  children?: ComponentChildren
}

/** Fills the positioned box that it stands in. */
export const BlurredPicture = ({ picture, blur, children }: BlurredPictureProps) => (
  <span
    class={styles.frame}
    style={{ background: isColorText(picture) ? stringToColor(picture) : undefined }}
  >
    <span class={styles.picture} style={{ '--blur': `${blur}px` }}>
      <CachedImage url={picture} />
      {children}
    </span>
  </span>
)
