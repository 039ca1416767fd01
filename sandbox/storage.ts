import { createHash, randomUUID } from 'node:crypto'
import {
  createReadStream,
  createWriteStream,
  existsSync,
  mkdirSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { editorResource } from './editor_resources'
import { table, type World } from './world'

export interface StoredObject {
  type: string
  size: number
  /** Tells browsers that what they have kept of it is still right. Older objects have none. */
  tag?: string
}

const digest = (content: string | Uint8Array) => createHash('sha256').update(content).digest('hex')

const objects = table<StoredObject>('objects')

/** Pictures are asked for in three sizes; all three are the picture itself, which on one machine nobody notices. */
export const pictureSizes = (key: string) => ({
  large: key,
  medium: `${key}_medium`,
  thumbnail: `${key}_thumbnail`,
})

/** Objects by key, each a file. */
export class ObjectStorage {
  constructor(
    readonly folder: string,
    private readonly world: World,
  ) {}

  put(key: string, bytes: Uint8Array, type: string) {
    const draft = this.#draft()
    writeFileSync(draft, bytes)
    this.#keep(key, draft, { type, size: bytes.length, tag: `"${digest(bytes)}"` })
  }

  /** For what is uploaded: a long video never lies in memory as a whole. */
  async receive(key: string, content: Readable, type: string) {
    const draft = this.#draft()
    const hash = createHash('sha256')
    try {
      const measured = async function* (pieces: AsyncIterable<Buffer>) {
        for await (const piece of pieces) {
          hash.update(piece)
          yield piece
        }
      }
      await pipeline(content, measured, createWriteStream(draft))
    } catch (error) {
      rmSync(draft, { force: true })
      throw error
    }
    this.#keep(key, draft, { type, size: statSync(draft).size, tag: `"${hash.digest('hex')}"` })
  }

  /** Where an object lies until it is whole. */
  #draft() {
    mkdirSync(this.#drafts(), { recursive: true })
    return join(this.#drafts(), randomUUID())
  }

  /** What was still arriving when the last process ended never will. */
  clearDrafts() {
    rmSync(this.#drafts(), { recursive: true, force: true })
  }

  #keep(key: string, draft: string, stored: StoredObject) {
    renameSync(draft, this.#file(key))
    objects(this.world).set(key, stored)
    this.world.changed()
  }

  get(key: string): (StoredObject & { read(range?: { start: number; end: number }): Readable }) | undefined {
    const builtIn = editorResource(key)
    if (builtIn) {
      const { type, bytes } = builtIn
      const read = (range = { start: 0, end: bytes.length - 1 }) =>
        Readable.from(bytes.subarray(range.start, range.end + 1))
      return { type, size: bytes.length, read }
    }
    const stored = objects(this.world).get(key)
    const file = this.#file(key)
    if (stored && existsSync(file)) return { ...stored, read: range => createReadStream(file, range) }
    const original = key.replace(/_(medium|thumbnail)$/, '')
    return original === key ? undefined : this.get(original)
  }

  clear() {
    rmSync(this.folder, { recursive: true, force: true })
    objects(this.world).clear()
  }

  /** Keys come from outside, so a file is named after their digest: it can't leave the folder. */
  #file = (key: string) => join(this.folder, digest(key))
  #drafts = () => join(this.folder, 'arriving')
}
