import { AlbumImageGridView } from '../widget/pictures/album_image_grid_view'
import { page, PageState } from '../navigation/page_state'

class AlbumImageGridState extends PageState {}

/** The phone's pictures as a screen of their own; whoever opened it hears which one is tapped. */
export const AlbumImageGridPage = page(AlbumImageGridState, () => (
  <main style={{ height: '100%', background: 'var(--surface)' }}>
    <AlbumImageGridView />
  </main>
))
