import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { Obstacle } from '../scripts/place.mjs'

/** Soon enough that a kill loses next to nothing, late enough that a burst of requests costs one write. */
const saveDelay = 100
/** After a save that failed, as on a full disk. */
const retryDelay = 5000
export const idLength = 16
const letters = 'abcdefghijklmnopqrstuvwxyz'.split('')
const lettersAndDigits = [...letters, ...'0123456789'.split('')]

type Tables = Map<string, Map<string, unknown>>

/**
 * Everything the sandbox knows, as plain values in tables by id, kept in one JSON file. Who needs a table
 * declares it once with `table` and reads it with `posts(world).get(id)`; there is nothing else to set up.
 * Values may hold texts, numbers, booleans, lists, plain objects and Maps.
 */
export class World {
  #tables: Tables = new Map()
  /** Only tests need to repeat what is random. */
  #randomState: number | undefined
  #timer: NodeJS.Timeout | undefined
  #isSaved = true

  /** Without a file the world lives in memory only. */
  constructor(readonly file?: string) {}

  /** False when there was nothing to load. */
  load(): boolean {
    if (!this.file || !existsSync(this.file)) return false
    try {
      this.#tables = (JSON.parse(readFileSync(this.file, 'utf8'), revive) as { tables: Tables }).tables
    } catch (error) {
      throw new Obstacle(`${this.file}: ${String(error)}. To begin without it: npm start -- --fresh`)
    }
    return true
  }

  clear() {
    // Emptied in place: whoever holds a table goes on seeing the world's own.
    for (const rows of this.#tables.values()) rows.clear()
    this.changed()
  }

  table(name: string): Map<string, unknown> {
    let rows = this.#tables.get(name)
    if (!rows) this.#tables.set(name, (rows = new Map()))
    return rows
  }

  /** Called after every request and every push; nobody else needs to. */
  changed() {
    this.#saveAfter(saveDelay)
  }

  #saveAfter(delay: number) {
    if (!this.file) return
    this.#timer ??= setTimeout(() => {
      try {
        this.save()
        this.#isSaved = true
      } catch (error) {
        if (this.#isSaved) console.error(`The data can’t be saved for now: ${String(error)}`)
        this.#isSaved = false
        this.#saveAfter(retryDelay)
      }
    }, delay)
  }

  save() {
    clearTimeout(this.#timer)
    this.#timer = undefined
    if (!this.file) return
    mkdirSync(dirname(this.file), { recursive: true })
    const unfinished = `${this.file}.new`
    writeFileSync(unfinished, JSON.stringify({ tables: this.#tables }, keep))
    renameSync(unfinished, this.file)
  }

  seed(seed: number) {
    this.#randomState = seed | 0
  }

  /**
   * At least 0, less than 1; the same row of numbers for the same seed. Without one no row comes twice: after a kill, ids
   * that phones know already would be given out again.
   */
  random(): number {
    if (this.#randomState === undefined) return Math.random()
    // mulberry32
    this.#randomState = (this.#randomState + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.#randomState ^ (this.#randomState >>> 15), 1 | this.#randomState)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  pick<T>(items: readonly T[]): T {
    return items[Math.floor(this.random() * items.length)]!
  }

  /** Begins with a letter and always has the same length, so that no id is part of another one. */
  newId(): string {
    const rest = Array.from({ length: idLength - 1 }, () => this.pick(lettersAndDigits))
    return [this.pick(letters), ...rest].join('')
  }
}

/** `const posts = table<Post>('posts')` declares a table; `posts(world)` is its Map from id to row. */
export const table =
  <Row>(name: string) =>
  (world: World) =>
    world.table(name) as Map<string, Row>

const mapMark = '$map'
const keep = (_key: string, value: unknown) => (value instanceof Map ? { [mapMark]: [...value] } : value)
const revive = (_key: string, value: unknown) =>
  typeof value === 'object' && value !== null && mapMark in value
    ? new Map(value[mapMark] as [string, unknown][])
    : value
