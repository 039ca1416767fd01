import type { FileEntry, Files } from '../../channel/phone'
import { fileUrl, segmentsOf } from '../paths'

declare global {
  interface FileSystemFileHandle {
    /** Replaces a file that is already there. */
    move(directory: FileSystemDirectoryHandle, name: string): Promise<void>
  }
}

const supportDirectory = '/files'
/** Where files lie until they are complete. */
const unfinished = '/unfinished'
/** In milliseconds. */
const lookPause = 3 * 60_000

/** In bytes. */
const pieceSize = 1e6

/** Each write takes a while, and a weak network brings a file in hundreds of pieces. */
function inLargePieces() {
  let pieces: Uint8Array<ArrayBuffer>[] = []
  let size = 0
  const pass = (controller: TransformStreamDefaultController<Blob>) => {
    if (size) controller.enqueue(new Blob(pieces))
    pieces = []
    size = 0
  }
  return new TransformStream<Uint8Array<ArrayBuffer>, Blob>({
    transform(piece, controller) {
      pieces.push(piece)
      size += piece.length
      if (size >= pieceSize) pass(controller)
    },
    flush: pass,
  })
}

const isMissing = (error: unknown) =>
  error instanceof DOMException && (error.name === 'NotFoundError' || error.name === 'TypeMismatchError')

/** The origin-private file system. */
export class PrivateFiles implements Files {
  readonly supportDirectory = supportDirectory
  /** Walking down to a folder takes longer than everything else, and no folder is ever removed. */
  readonly #folders = new Map<string, FileSystemDirectoryHandle>()

  async #folder([...segments]: string[], create = false): Promise<FileSystemDirectoryHandle> {
    const path = segments.join('/')
    const known = this.#folders.get(path)
    if (known) return known
    const name = segments.pop()
    const folder =
      name === undefined
        ? await navigator.storage.getDirectory()
        : await (await this.#folder(segments, create)).getDirectoryHandle(name, { create })
    this.#folders.set(path, folder)
    return folder
  }

  async #entriesOf(folder: FileSystemDirectoryHandle, path: string): Promise<FileEntry[]> {
    // What is listed is often deleted next.
    this.#folders.set(path.slice(1), folder)
    const entries: Promise<FileEntry[]>[] = []
    for await (const handle of folder.values()) {
      const entryPath = `${path}/${handle.name}`
      entries.push(
        handle instanceof FileSystemDirectoryHandle
          ? this.#entriesOf(handle, entryPath)
          : (handle as FileSystemFileHandle).getFile().then(
              ({ size }) => [{ path: entryPath, size }],
              () => [],
            ),
      )
    }
    return (await Promise.all(entries)).flat()
  }

  /** The folder in which a file lies, and its name there. */
  async #place(path: string, create = false) {
    const segments = segmentsOf(path)
    const name = segments.pop()
    if (name === undefined) throw new Error('A folder is no file')
    return { folder: await this.#folder(segments, create), name }
  }

  async #file(path: string): Promise<FileSystemFileHandle> {
    const { folder, name } = await this.#place(path)
    return folder.getFileHandle(name)
  }

  async exists(path: string) {
    try {
      await this.#file(path)
      return true
    } catch (error) {
      if (isMissing(error)) return false
      throw error
    }
  }

  async read(path: string) {
    return (await this.#file(path)).getFile()
  }

  async write(path: string, content: Parameters<Files['write']>[1]) {
    const { folder, name } = await this.#place(path, true)
    // Written elsewhere first: a file that is there is whole, also after a sudden end.
    const drafts = await this.#folder(segmentsOf(unfinished), true)
    const draft = await drafts.getFileHandle(crypto.randomUUID(), { create: true })
    try {
      const stream = content instanceof ReadableStream ? content : new Blob([content]).stream()
      await stream.pipeThrough(inLargePieces()).pipeTo(await draft.createWritable())
      await draft.move(folder, name)
    } catch (error) {
      await drafts.removeEntry(draft.name).catch(() => {})
      throw error
    }
  }

  async move(from: string, to: string) {
    const source = await this.#file(from)
    const { folder, name } = await this.#place(to, true)
    await source.move(folder, name)
  }

  async delete(path: string) {
    const { folder, name } = await this.#place(path)
    await folder.removeEntry(name)
  }

  async createDirectory(path: string) {
    await this.#folder(segmentsOf(path), true)
  }

  url = fileUrl

  async list(path: string) {
    const segments = segmentsOf(path)
    try {
      return await this.#entriesOf(await this.#folder(segments), `/${segments.join('/')}`)
    } catch (error) {
      if (isMissing(error)) return []
      throw error
    }
  }

  /**
   * Without a look into a folder, an incognito window of Chromium drops all files after ten minutes, open databases
   * included. A page can't tell such a window from others, which lose nothing by a look.
   */
  keep() {
    setInterval(() => void this.exists(supportDirectory).catch(() => {}), lookPause)
  }

  /** Removes what an earlier run didn't finish. */
  async cleanUp() {
    const root = await navigator.storage.getDirectory()
    await root.removeEntry(unfinished.slice(1), { recursive: true }).catch(() => {})
  }
}
