import { useRef, useState } from 'preact/hooks'
import { PreviewFilterEvent } from '../../../eventbus/events'
import { filters } from '../../../model/editor_filters'
import { FilterType } from '../../../model/enum/editor'
import { PreferenceData } from '../../../utils/preferences'
import { Spinner } from '../../../widget/waiting/spinner'
import { useEvent } from '../../../widget/use_event'
import type { VideoFilterSelectorProps } from '../selector/panel_props'
import { EncodedPicture } from './encoded_picture'
import { reelStep, settledFilter } from './filter_reel'
import { AutoFitPill, BottomPanel, CloseButton, ConfirmButton } from './panel_parts'
import styles from './video_filter_selector.module.css'

/** The present frame under each filter. What comes to rest in the middle is chosen. */
function FilterReel({ selected, onSettle }: { selected: FilterType; onSettle: (type: FilterType) => void }) {
  const [frames, setFrames] = useState<PreviewFilterEvent['data']>([])
  useEvent(PreviewFilterEvent, ({ data }) => setFrames(data))
  const reel = useRef<HTMLDivElement>(null)
  // The end of the reel's own movement to a filter must not begin another.
  const motion = useRef({ isByUser: false, isForward: true, offset: 0 }).current

  const noteUser = () => void (motion.isByUser = true)
  const follow = (offset: number) => {
    if (offset !== motion.offset) Object.assign(motion, { isForward: offset > motion.offset, offset })
  }
  const settle = (type: FilterType) => {
    motion.isByUser = false
    onSettle(type)
    // A scroll's last events may come after the panel has gone.
    reel.current?.scrollTo({ left: type * reelStep, behavior: 'smooth' })
  }

  return (
    <div class={styles.window}>
      <div
        ref={reel}
        class={styles.reel}
        role="radiogroup"
        onTouchMove={noteUser}
        onWheel={noteUser}
        onScroll={({ currentTarget }) => follow(currentTarget.scrollLeft)}
        onScrollEnd={() => motion.isByUser && settle(settledFilter(motion.offset, motion.isForward))}
      >
        {Object.values(filters).map(({ name }, type: FilterType) => (
          <button
            key={name}
            role="radio"
            aria-label={name}
            aria-checked={type === selected}
            onClick={() => settle(type)}
          >
            {name}
            <span>
              {frames[type] ? (
                <EncodedPicture bytes={frames[type]} />
              ) : (
                <Spinner size={16} color="#fff" track="transparent" />
              )}
            </span>
          </button>
        ))}
      </div>
    </div>
  )
}

export function VideoFilterSelector({ onSelectFilter }: VideoFilterSelectorProps) {
  const preference = PreferenceData.isAutoFitFilter
  const [isAutoFit, setAutoFit] = useState(() => preference.getValue())
  const [selected, setSelected] = useState(FilterType.None)
  const preview = (type: FilterType) => {
    setSelected(type)
    onSelectFilter(type, false, false, isAutoFit)
  }
  const header = (
    <>
      <CloseButton onTap={() => onSelectFilter(FilterType.None, true, false, isAutoFit)} />
      <AutoFitPill isOn={isAutoFit} preference={preference} onChanged={setAutoFit} />
      <ConfirmButton
        isEnabled={selected !== FilterType.None}
        onTap={() => onSelectFilter(selected, false, true, isAutoFit)}
      />
    </>
  )
  return (
    <BottomPanel label="滤镜" header={header}>
      <FilterReel selected={selected} onSettle={preview} />
    </BottomPanel>
  )
}
