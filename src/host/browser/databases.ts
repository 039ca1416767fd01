import type { SqlDatabase, StatementResult } from '../../channel/phone'
import type { DatabaseReply, DatabaseRequest } from './database_worker'

/** How long work that keeps asking for more may hold up another window. */
const longestFarewell = 2000

interface Caller {
  resolve: (result: unknown) => void
  reject: (error: unknown) => void
}

/** This window's side of the worker in which SQLite runs. */
export class Databases {
  readonly #worker = new Worker(new URL('./database_worker.ts', import.meta.url), { type: 'module' })
  readonly #waiting = new Map<number, Caller>()
  #requests = 0
  /** Why nothing can be asked any more. */
  #end: Error | undefined

  constructor() {
    this.#worker.onmessage = ({ data: { id, result, error } }: MessageEvent<DatabaseReply>) => {
      const caller = this.#waiting.get(id)
      this.#waiting.delete(id)
      if (error === undefined) caller?.resolve(result)
      else caller?.reject(error)
    }
    this.#worker.onerror = ({ message }) => this.#fail(new Error(message || 'SQLite could not be loaded'))
  }

  async open(name: string): Promise<SqlDatabase> {
    await this.#ask({ type: 'open', name })
    let isOpen = true
    return {
      run: async statements => {
        if (!isOpen) throw new Error(`${name} is closed`)
        return (await this.#ask({ type: 'run', name, statements })) as StatementResult[]
      },
      close: async () => {
        if (isOpen && !this.#end) await this.#ask({ type: 'close', name })
        isOpen = false
      },
    }
  }

  /** Lets running work come to its end, then gives the files up for good. */
  async release() {
    const start = performance.now()
    let others: number
    // Work of several steps asks for the next when it has the answer to the last: done when nobody else asked.
    do {
      others = this.#requests
      await this.#ask({ type: 'ping' })
    } while (this.#requests > others + 1 && performance.now() - start < longestFarewell)
    const released = this.#ask({ type: 'release' })
    this.#end = new Error('The database is open in another window')
    // Its end frees the files in any case.
    await released.finally(() => this.#worker.terminate())
  }

  #ask(request: DatabaseRequest): Promise<unknown> {
    if (this.#end) return Promise.reject(this.#end)
    const id = this.#requests++
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { resolve, reject })
      this.#worker.postMessage({ id, ...request })
    })
  }

  #fail(error: Error) {
    this.#end = error
    for (const { reject } of this.#waiting.values()) reject(error)
    this.#waiting.clear()
  }
}
