import type { ViewHost } from '../../views'
import { MediaGrid } from './media_grid'

/** Pictures to pick one of. */
export function show(place: HTMLElement, _: object, { emit, files }: ViewHost) {
  const tellCount = () => emit({ dataInitialized: true, count: grid.items.length })
  const grid: MediaGrid = new MediaGrid(place, {
    kind: 'photos',
    files,
    onTap: ({ path }) => emit({ selectPath: path }),
    onImport(items) {
      tellCount()
      // To import a single photo is to choose it.
      if (items.length === 1) emit({ selectPath: items[0]!.path })
    },
  })
  return {
    methods: {
      async initData() {
        await grid.load()
        tellCount()
      },
    },
    remove: () => grid.remove(),
  }
}
