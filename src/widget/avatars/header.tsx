import { stringToColor } from '../../model/color'
import styles from './avatars.module.css'
import { CachedImage, isColorText } from '../pictures/cached_image'
import { faceUrl } from './header_view'

const paleFace = faceUrl({
  eyeColor: '#e7e8e5',
  bodyColor: '#e7e8e5',
  backgroundColor: '#f8faf6',
  lineColor: '#d0d3cc',
})
const coloredFaces = new Map<string, string>()

function coloredFace(avatar: string): string {
  const bodyColor = stringToColor(avatar)
  let face = coloredFaces.get(bodyColor)
  if (!face) {
    face = faceUrl({ eyeColor: '#ccc', bodyColor, backgroundColor: '#f0f0f0', lineColor: '#777' })
    coloredFaces.set(bodyColor, face)
  }
  return face
}

interface HeaderProps {
  /** A picture, as `CachedImage` takes it, or a colour text. */
  avatar: string
  size: number
  borderColor?: string
  borderWidth?: number
  /** Without it taps go to what lies around. */
  onTap?: () => void
  /** What a screen reader calls it when it can be tapped. */
  label?: string
}

/** Somebody's round picture, over a drawn face for as long as there is none. */
export function Header({
  avatar,
  size,
  borderColor = 'var(--placeholder)',
  borderWidth = 0.5,
  onTap,
  label = '头像',
}: HeaderProps) {
  const style = {
    width: `${size}px`,
    height: `${size}px`,
    border: `${borderWidth}px solid ${borderColor}`,
    backgroundImage: `url("${isColorText(avatar) ? coloredFace(avatar) : paleFace}")`,
  }
  const picture = !isColorText(avatar) && <CachedImage url={avatar} fit="fill" />
  return onTap ? (
    <button class={styles.header} style={style} aria-label={label} onClick={onTap}>
      {picture}
    </button>
  ) : (
    <span class={styles.header} style={style}>
      {picture}
    </span>
  )
}
