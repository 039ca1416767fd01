import type { ViewHost } from '../../views'
import type { AlbumItem } from './album'
import { MediaGrid } from './media_grid'

/** Videos to select one of. */
export function show(place: HTMLElement, _: object, { emit, files }: ViewHost) {
  let selectPath = ''
  const select = (path: string) => {
    selectPath = path
    grid.draw()
    emit({ selectPath })
  }
  const grid: MediaGrid = new MediaGrid(place, {
    kind: 'videos',
    files,
    onTap: ({ path }) => emit({ clickPath: path }),
    onCamera: () => emit({ clickCamera: true }),
    onImport: items => select(items[0]!.path),
    marks: {
      of: path => (path === selectPath ? '✓' : ''),
      toggle: path => select(path === selectPath ? '' : path),
    },
  })
  return {
    methods: {
      async initData() {
        emit({ dataInitialized: true, count: await grid.load() })
      },
      async insertVideo(item: AlbumItem) {
        await grid.insert(item)
        return true
      },
    },
    remove: () => grid.remove(),
  }
}
