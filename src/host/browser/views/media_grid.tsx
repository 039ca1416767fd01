import { render } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import type { Files } from '../../../channel/phone'
import { formatDuration } from '../../../utils/duration_labels'
import { CustomIcon } from '../../../widget/icons/custom_icon'
import { IconType } from '../../../widget/icons/icon_type'
import { VirtualGrid } from '../../../widget/lists/virtual_lists'
import { Spinner } from '../../../widget/waiting/spinner'
import { tellUnreadable } from '../media/unreadable'
import { pickFiles } from '../pick_files'
import { addPicked, addTaken, type AlbumItem, type Kind, listAlbum, thumbnailFor } from './album'
import styles from './media_grid.module.css'

interface GridOptions {
  kind: Kind
  files: Files
  onTap: (item: AlbumItem) => void
  /** Without it there is no camera among the cells. */
  onCamera?: () => void
  /** What the user has just picked from the phone. */
  onImport: (items: AlbumItem[]) => void
  /** With it, each cell has a mark that can be tapped. An empty one isn't selected. */
  marks?: { of: (path: string) => string; toggle: (path: string) => void }
}

function Thumbnail({ kind, files, path }: { kind: Kind; files: Files; path: string }) {
  const [url, setUrl] = useState('')
  useEffect(() => {
    let made = ''
    let isShown = true
    void thumbnailFor(files, kind, path).then(
      picture => isShown && setUrl((made = URL.createObjectURL(picture))),
      () => {},
    )
    return () => {
      isShown = false
      URL.revokeObjectURL(made)
    }
  }, [path])
  return url ? <img src={url} alt="" draggable={false} /> : null
}

const texts = {
  photos: { item: '照片', add: '从手机添加照片', camera: '拍照' },
  videos: { item: '视频', add: '从手机添加视频', camera: '拍摄视频' },
}

/** What brings new ones. */
type Tile = 'camera' | 'add'
type Cell = Tile | AlbumItem

/** The cells of an album, the newest first, after those that bring new ones. */
export class MediaGrid {
  items: AlbumItem[] = []
  #isImporting = false
  #isRemoved = false

  constructor(
    readonly place: HTMLElement,
    readonly options: GridOptions,
  ) {
    this.draw()
  }

  /** Answers how many there are. */
  async load(): Promise<number> {
    this.items = await listAlbum(this.options.files, this.options.kind)
    this.draw()
    return this.items.length
  }

  /** One that was just taken. It stays in the album, and is known by its own path as long as this grid is open. */
  async insert(item: AlbumItem) {
    const { files, kind } = this.options
    if (this.items.some(({ path }) => path === item.path)) return
    this.items.unshift(item)
    this.draw()
    await addTaken(files, kind, item.path)
  }

  remove() {
    this.#isRemoved = true
    render(null, this.place)
  }

  async #import() {
    const { files, kind, onImport } = this.options
    if (this.#isImporting) return
    const chosen = await pickFiles(kind === 'photos' ? 'image/*' : 'video/*')
    if (!chosen.length) return
    this.#isImporting = true
    this.draw()
    const items: AlbumItem[] = []
    for (const file of chosen) {
      try {
        const item = await addPicked(files, kind, file)
        items.push(item)
        this.items.unshift(item)
        this.draw()
      } catch (error) {
        tellUnreadable(file, error)
      }
    }
    this.#isImporting = false
    this.draw()
    if (items.length) onImport(items)
  }

  draw() {
    // An import goes on when the user leaves.
    if (this.#isRemoved) return
    const { onCamera } = this.options
    const cells: Cell[] = [...(onCamera ? (['camera'] as const) : []), 'add', ...this.items]
    const tiles = cells.length - this.items.length
    render(
      <div class={styles.album}>
        <VirtualGrid
          items={cells}
          keyOf={cell => (typeof cell === 'string' ? cell : cell.path)}
          columns={4}
          gap={2}
        >
          {(cell, index) =>
            typeof cell === 'string' ? this.#tile(cell) : this.#item(cell, index - tiles + 1)
          }
        </VirtualGrid>
      </div>,
      this.place,
    )
  }

  #tile(kind: Tile) {
    const text = texts[this.options.kind]
    if (kind === 'camera')
      return (
        <button class={styles.tile} onClick={this.options.onCamera}>
          <CustomIcon
            iconType={IconType.Camera}
            iconWidth={30}
            strokeWidth={2}
            iconColor="#353e35"
            color2="#353e35"
            color3="#fff"
          />
          {text.camera}
        </button>
      )
    return (
      <button class={styles.tile} aria-label={text.add} onClick={() => void this.#import()}>
        {this.#isImporting ? (
          <Spinner size={30} color="#353e35" track="#353e3533" />
        ) : (
          <CustomIcon iconType={IconType.Add} iconWidth={30} strokeWidth={2} iconColor="#353e35" />
        )}
        从手机添加
      </button>
    )
  }

  #item(item: AlbumItem, number: number) {
    const { kind, files, onTap, marks } = this.options
    const { path, duration } = item
    const mark = marks?.of(path)
    const name = `${texts[kind].item} ${number}`
    return (
      <div class={styles.cell}>
        <button aria-label={name} onClick={() => onTap(item)}>
          <Thumbnail kind={kind} files={files} path={path} />
        </button>
        {duration > 0 && <span class={styles.duration}>{formatDuration(duration * 1000)}</span>}
        {marks && (
          <button
            class={styles.mark}
            role="checkbox"
            aria-checked={!!mark}
            aria-label={`选择${name}`}
            onClick={() => marks.toggle(path)}
          >
            <i>{mark}</i>
          </button>
        )}
      </div>
    )
  }
}
