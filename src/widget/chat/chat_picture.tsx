import type { ComponentChildren } from 'preact'
import type { Chat } from '../../model/chat'
import type { Image } from '../../model/image'
import { clamp } from '../../model/numbers'
import type { Video } from '../../model/video'
import { appNavigator } from '../../navigation/navigator'
import { HttpErrorResponse } from '../../net/network'
import { CustomIcon } from '../icons/custom_icon'
import { IconType } from '../icons/icon_type'
import { CachedImage } from '../pictures/cached_image'
import styles from './chat_picture.module.css'

/** In units. */
const longestSide = 150
/** Of its sides. A long screenshot would be a line that nobody recognises, nor hits with a finger. */
const greatestRatio = 3

interface Size {
  width: number
  height: number
}

/** The box of a picture or video in a message. One whose size isn't known gets a square. */
export function pictureSize({ width, height }: Size): Size {
  const ratio = width > 0 && height > 0 ? clamp(width / height, 1 / greatestRatio, greatestRatio) : 1
  return { width: longestSide * Math.min(1, ratio), height: longestSide / Math.max(1, ratio) }
}

interface PictureBoxProps {
  url: string
  /** Of the original. */
  size: Size
  fit: 'cover' | 'fill'
  /** Lies over its middle. */
  children?: ComponentChildren
}

/** Has its size before the picture has come, so that nothing moves then. */
export function PictureBox({ url, size, fit, children }: PictureBoxProps) {
  const { width, height } = pictureSize(size)
  return (
    <span class={styles.box} style={{ width: `${width}px`, height: `${height}px` }}>
      <CachedImage url={url} fit={fit} />
      {children && <span class={styles.over}>{children}</span>}
    </span>
  )
}

/** Marks a cover as that of a video. */
export const PlayBadge = ({ size = 30 }: { size?: number }) => (
  <span class={styles.play} style={{ width: `${size}px`, height: `${size}px` }}>
    <CustomIcon iconType={IconType.Play} iconWidth={size / 2} iconColor="#fff" strokeWidth={1.2} />
  </span>
)

const expiryOf = (chat?: Chat) => (chat?.isExpired ? HttpErrorResponse.ossFileExpired : undefined)

/** `chat` is the message that holds the picture; those of a post don't expire. */
export function openImage(
  { largePath, thumbnailPath }: Pick<Image, 'largePath' | 'thumbnailPath'>,
  chat?: Chat,
) {
  const imageErrorResponse = expiryOf(chat)
  void appNavigator.push('/imageDetail', { largePath, thumbnailPath, imageErrorResponse, isLocal: false })
}

export function openVideo(video: Video, chat: Chat) {
  void appNavigator.push('/videoDetail', {
    vid: `${video.id}VideoChat`,
    video,
    playErrorResponse: expiryOf(chat),
  })
}
