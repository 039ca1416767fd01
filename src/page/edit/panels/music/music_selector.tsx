import { useOwnState } from '../../../../widget/use_own_state'
import type { MusicSelectorProps } from '../../selector/panel_props'
import { BottomPanel, CloseButton, MissingList, TabbedPages } from '../panel_parts'
import styles from './music.module.css'
import { MusicSelectorState } from './music_selector_state'
import { OnlineMusicItem } from './online_music_item'

const tipPictureSizes = [100, 80]

/** Background music and sound effects, to listen to, trim and use. */
export function MusicSelector(props: MusicSelectorProps) {
  const state = useOwnState(MusicSelectorState, props)
  const pages = state.lists.map((items, index) =>
    items.length ? (
      <div class={styles.list}>
        {items.map(item => (
          <OnlineMusicItem key={item} item={item} />
        ))}
      </div>
    ) : (
      <MissingList
        isLoading={state.isLoading}
        pictureSize={tipPictureSizes[index]}
        onRefresh={() => void state.loadMusics()}
      />
    ),
  )
  return (
    <BottomPanel label="音乐" header={<CloseButton onTap={props.onClose} />}>
      <TabbedPages
        titles={['音乐', '音效']}
        shown={state.selectedIndex}
        onTapTab={index => state.showTab(index)}
        height={0.5}
        pages={pages}
      />
    </BottomPanel>
  )
}
