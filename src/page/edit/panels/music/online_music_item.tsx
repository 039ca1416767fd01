import { MusicState } from '../../../../model/music'
import { PlatformView } from '../../../../platform_view/platform_view'
import { CustomIcon } from '../../../../widget/icons/custom_icon'
import { Glyph } from '../../../../widget/icons/glyph'
import { IconType } from '../../../../widget/icons/icon_type'
import { CachedImage } from '../../../../widget/pictures/cached_image'
import { ProgressRing } from '../../../../widget/waiting/progress_ring'
import { Spinner } from '../../../../widget/waiting/spinner'
import styles from './music.module.css'
import type { OnlineMusicItemState } from './online_music_item_state'

type Props = { item: OnlineMusicItemState }

/** How high each bar begins, as a part of the whole. */
const heights = [0.2, 0.8, 0.6, 0.4, 0]
const ring = { size: 16, color: 'var(--ink)', track: 'var(--placeholder-deep)' }

const AudioAnimationPainter = () => (
  <span class={styles.bars}>
    {heights.map(height => (
      <i key={height} style={{ '--height': `${height}` }} />
    ))}
  </span>
)

function Progress({ item: { currentState, downloadProgress } }: Props) {
  if (currentState === MusicState.Cloud) return <Glyph name="cloudDownload" size={20} color="var(--ink)" />
  if (downloadProgress === undefined) return <Spinner {...ring} />
  return <ProgressRing {...ring} value={downloadProgress} strokeWidth={2} label="下载进度" />
}

export function OnlineMusicItem({ item }: Props) {
  const { music, isFold, canBeUsed, fftView } = item
  const tap = () => void item.onTap()
  return (
    <div class={styles.item} role="group" aria-label={music.name}>
      <button class={styles.row} aria-label={`试听${music.name}`} aria-expanded={!isFold} onClick={tap}>
        <span class={styles.cover}>
          <CustomIcon iconType={IconType.Music} iconWidth={16} iconColor="#000" strokeWidth={1.2} />
          <CachedImage url={music.cover} width={40} height={40} />
          {!isFold && <AudioAnimationPainter />}
        </span>
        <span class={styles.texts}>
          <b>{music.name}</b>
          {music.duration}
        </span>
        {!canBeUsed && <Progress item={item} />}
      </button>
      {canBeUsed && (
        <button class={styles.use} onClick={() => void item.onUse()}>
          使用
        </button>
      )}
      {fftView && (
        <div class={styles.waveform} inert={isFold} onClick={tap}>
          <PlatformView view={fftView} />
        </div>
      )}
    </div>
  )
}
