import { page, PageState } from '../../navigation/page_state'
import type { ArgsOf } from '../../navigation/route_types'
import { Glyph } from '../../widget/icons/glyph'
import { AlbumImageGridView } from '../../widget/pictures/album_image_grid_view'
import styles from './avatar_selector.module.css'

class AlbumSelectorState extends PageState<ArgsOf<'/albumSelector'>> {}

/** The phone's pictures on a sheet. Whoever opened it hears the pick, and closes it. */
export const AlbumSelector = page(AlbumSelectorState, ({ state }) => (
  <main class={styles.panel}>
    <header>
      <h1>{state.args.title}</h1>
      <button aria-label="收起" onClick={() => state.pop()}>
        <Glyph name="chevronDown" size={30} color="var(--ink)" />
      </button>
    </header>
    <AlbumImageGridView height="calc(100% - 60px)" />
  </main>
))
