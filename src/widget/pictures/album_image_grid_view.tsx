import { useState } from 'preact/hooks'
import { eventBus } from '../../eventbus/event_bus'
import { StickerSelectEvent } from '../../eventbus/events'
import { AlbumPlatformView } from '../../platform_view/media_views'
import { PlatformView } from '../../platform_view/platform_view'
import styles from './album_image_grid_view.module.css'
import { Glyph } from '../icons/glyph'
import { LoadingDialogView } from '../dialogs/loading_dialog'
import { toUnits } from '../screen'

/** The phone's pictures. A tap on one tells its path to every screen, as a `StickerSelectEvent`. */
export function AlbumImageGridView({ height = `${toUnits(innerHeight) / 2}px` }) {
  const [isLoading, setLoading] = useState(true)
  const [isEmpty, setEmpty] = useState(false)
  const [albumView] = useState(() => {
    const view: AlbumPlatformView = new AlbumPlatformView(
      () => void view.initData(),
      event => {
        if (typeof event.selectPath === 'string') eventBus.fire(new StickerSelectEvent(event.selectPath))
        if (!('dataInitialized' in event)) return
        setLoading(false)
        setEmpty(event.count === 0)
      },
    )
    return view
  })
  return (
    <div class={styles.album} style={{ height }}>
      <PlatformView view={albumView} />
      {/* The album itself stays: its first cell brings pictures into it. */}
      {isEmpty && (
        <div class={styles.empty}>
          <i>
            <Glyph name="photo" size={40} color="#fff" />
          </i>
          相册为空
        </div>
      )}
      {isLoading && (
        <div class={styles.loading}>
          <LoadingDialogView />
        </div>
      )}
    </div>
  )
}
