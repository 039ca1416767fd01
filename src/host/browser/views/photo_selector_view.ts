import type { ViewHost } from '../../views'
import { MediaGrid } from './media_grid'

type Photo = { path: string }

/** Photos to select up to `maxSelectCount` of, in the order in which they are tapped. */
export function show(
  place: HTMLElement,
  { maxSelectCount }: { maxSelectCount: number },
  { emit, files }: ViewHost,
) {
  let selectPaths: string[] = []
  const change = (paths: string[]) => {
    selectPaths = paths
    grid.draw()
    emit({ selectPaths })
    return true
  }
  const selectPhoto = ({ path }: Photo) => {
    if (selectPaths.includes(path)) return true
    if (selectPaths.length < maxSelectCount) return change([...selectPaths, path])
    emit({ onSelectedMaxCount: maxSelectCount })
    return false
  }
  const unselectPhoto = ({ path }: Photo) => change(selectPaths.filter(selected => selected !== path))

  const grid: MediaGrid = new MediaGrid(place, {
    kind: 'photos',
    files,
    onTap: ({ path }) => emit({ clickPath: path }),
    onCamera: () => emit({ clickCamera: true }),
    // Of more than fit, only the user knows which are meant.
    onImport: items => items.length <= maxSelectCount - selectPaths.length && items.forEach(selectPhoto),
    marks: {
      of: path => (selectPaths.includes(path) ? `${selectPaths.indexOf(path) + 1}` : ''),
      toggle: path => (selectPaths.includes(path) ? unselectPhoto : selectPhoto)({ path }),
    },
  })
  return {
    methods: {
      async initData() {
        await grid.load()
        emit({ dataInitialized: true })
      },
      /** One that was just taken, which is meant to be selected. */
      async insertPhoto({ path }: Photo) {
        const inserted = grid.insert({ path, duration: 0 })
        selectPhoto({ path })
        await inserted
        return true
      },
      selectPhoto,
      unselectPhoto,
    },
    remove: () => grid.remove(),
  }
}
