import { useEffect, useRef } from 'preact/hooks'
import { phone } from '../../channel/phone'
import { fetchFile } from '../../manager/files/source_url'
import { stringToColor } from '../../model/color'
import { isColorText } from '../pictures/cached_image'
import styles from './player_frame.module.css'

/** In pixels of the small copy. */
const side = 48
const blur = 10

async function paint(canvas: HTMLCanvasElement, avatar: string, signal: AbortSignal) {
  const pen = canvas.getContext('2d')!
  if (isColorText(avatar)) {
    pen.fillStyle = stringToColor(avatar)
    return pen.fillRect(0, 0, side, side)
  }
  const { path } = await fetchFile(avatar)
  if (!path) return pen.clearRect(0, 0, side, side)
  const file = await phone().files.read(path)
  const shrink = (size: number) =>
    createImageBitmap(file, { resizeWidth: size, resizeHeight: size, resizeQuality: 'high' })
  const [average, small] = await Promise.all([shrink(1), shrink(side)])
  if (signal.aborted) return
  // A blur fades out at its edges: the picture's average colour lies behind it.
  pen.drawImage(average, 0, 0, side, side)
  pen.filter = `blur(${blur}px)`
  pen.drawImage(small, 0, 0)
  pen.filter = 'none'
}

/** The tint of somebody's picture. A small copy is blurred once: blurring the screen costs most of its frames. */
export function PlayerBackdrop({ avatar }: { avatar: string }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    const life = new AbortController()
    // Without a picture that can be read, the ground stays plain.
    paint(canvas.current!, avatar, life.signal).catch(() => {})
    return () => life.abort()
  }, [avatar])
  return <canvas ref={canvas} class={styles.backdrop} width={side} height={side} aria-hidden="true" />
}
