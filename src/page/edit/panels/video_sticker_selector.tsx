import { PreferenceData } from '../../../utils/preferences'
import { AlbumImageGridView } from '../../../widget/pictures/album_image_grid_view'
import { CachedImage } from '../../../widget/pictures/cached_image'
import { Spinner } from '../../../widget/waiting/spinner'
import { useOwnState } from '../../../widget/use_own_state'
import type { VideoStickerSelectorProps } from '../selector/panel_props'
import { AutoFitPill, BottomPanel, CloseButton, MissingList, TabbedPages } from './panel_parts'
import styles from './video_sticker_selector.module.css'
import { albumTab, VideoStickerSelectorState } from './video_sticker_state'

function StickerGridView({ state }: { state: VideoStickerSelectorState }) {
  if (!state.stickers.length)
    return <MissingList isLoading={state.isLoading} onRefresh={() => void state.loadStickers()} />
  return (
    <div class={styles.grid}>
      {state.stickers.map((key, index) => (
        <button key={index} aria-label={`贴纸 ${index + 1}`} onClick={() => void state.pickSticker(key)}>
          <Spinner size={14} color="var(--text-hint)" track="transparent" />
          <CachedImage url={key} />
        </button>
      ))}
    </div>
  )
}

/** Every tap on a sticker or on a picture of the album puts it on the video. */
export function VideoStickerSelector(props: VideoStickerSelectorProps) {
  const state = useOwnState(VideoStickerSelectorState, props)
  const header = (
    <>
      <AutoFitPill
        isOn={state.isAutoFit}
        preference={PreferenceData.isAutoFitImage}
        onChanged={isOn => (state.isAutoFit = isOn)}
      />
      <CloseButton onTap={props.onClose} />
    </>
  )
  return (
    <BottomPanel label="贴纸" header={header}>
      <TabbedPages
        titles={['贴纸', '相册']}
        shown={state.selectedTab}
        onTapTab={tab => void state.showTab(tab)}
        height={0.45}
        pages={[
          <StickerGridView state={state} />,
          state.selectedTab === albumTab && <AlbumImageGridView height="100%" />,
        ]}
      />
    </BottomPanel>
  )
}
