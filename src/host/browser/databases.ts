import type { SqlDatabase, Statement, StatementResult } from '../../channel/phone'
import { databaseWorker } from './database_start'
import type { DatabaseReply, DatabaseRequest } from './database_worker'

interface Caller {
  resolve: (result: unknown) => void
  reject: (error: unknown) => void
}

const frozen = new DOMException('The phone has stopped the app for a while', 'AbortError')

/**
 * This window's side of the worker in which SQLite runs. The worker can be stopped at any moment, which frees the files
 * for another window: everything that it has answered is stored by then, and the requests still open fail.
 */
export class Databases {
  #worker!: Worker
  readonly #waiting = new Map<number, Caller>()
  #requests = 0
  /** Why nothing can be asked any more. */
  #end: Error | undefined
  #hasFiles = false

  constructor() {
    // A frozen page would keep the files from every other window.
    document.addEventListener('freeze', () => {
      if (!this.#end) this.#stop(frozen)
    })
    document.addEventListener('resume', () => {
      if (this.#end === frozen) this.start().catch(() => {})
    })
  }

  /** Done when no other window has the files any more. */
  async start() {
    this.#end = undefined
    this.#hasFiles = false
    this.#worker = databaseWorker()
    this.#worker.onmessage = ({ data: { id, result, error } }: MessageEvent<DatabaseReply>) => {
      const caller = this.#waiting.get(id)
      this.#waiting.delete(id)
      if (error === undefined) caller?.resolve(result && JSON.parse(result))
      else caller?.reject(error)
      this.#endWhenDone()
    }
    this.#worker.onerror = event => {
      // Whoever asks is told; it needn't reach the window as well.
      event.preventDefault()
      this.#stop(new Error(event.message || 'SQLite could not be loaded'))
    }
    await this.#ask({ type: 'start' })
    this.#hasFiles = true
  }

  async open(name: string): Promise<SqlDatabase> {
    let isOpen = false
    const run = (statements: Statement[]) => this.#ask({ type: 'run', name, statements, isKnown: isOpen })
    // Fails now when it can't be opened.
    await run([])
    isOpen = true
    return {
      run: async statements => {
        if (!isOpen) throw new Error(`${name} is closed`)
        return (await run(statements)) as StatementResult[]
      },
      close: async () => {
        if (isOpen && !this.#end) await this.#ask({ type: 'close', name })
        isOpen = false
      },
    }
  }

  async putAside(name: string) {
    await this.#ask({ type: 'putAside', name })
  }

  async delete(name: string) {
    await this.#ask({ type: 'delete', name })
  }

  /** Gives the files up for good, when what was asked so far is answered. */
  release() {
    const end = new Error('The database is open in another window')
    if (!this.#hasFiles) return this.#stop(end)
    this.#end = end
    this.#endWhenDone()
  }

  /** Whether this is what a request fails with because the files are given up. */
  isRefusal(error: unknown): boolean {
    return this.#end !== undefined && error === this.#end
  }

  #endWhenDone() {
    if (this.#end && !this.#waiting.size) this.#worker.terminate()
  }

  #ask(request: DatabaseRequest): Promise<unknown> {
    if (this.#end) return Promise.reject(this.#end)
    const id = this.#requests++
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { resolve, reject })
      this.#worker.postMessage({ id, ...request })
    })
  }

  #stop(end: Error) {
    this.#end = end
    this.#worker.terminate()
    for (const { reject } of this.#waiting.values()) reject(end)
    this.#waiting.clear()
  }
}
