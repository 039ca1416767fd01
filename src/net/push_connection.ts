import type { Identity } from './mqtt_protocol'
import type { FromHolder, ToHolder } from './push_holder'

/** Gives whether a message is done with. If not, it isn't acknowledged and comes again on a later connection. */
export type MessageHandler = (message: string) => Promise<boolean>

/** One connection with the push broker, from its opening to its end. A worker holds it, and this is the page's side. */
export class PushConnection {
  /** Fulfilled when it has ended, for whatever reason. */
  readonly ended: Promise<void>
  readonly #worker = new Worker(new URL('./push_worker.ts', import.meta.url), { type: 'module' })
  readonly #handle: MessageHandler
  #done: number[] = []
  #hasEnded = false

  constructor(address: string, identity: Identity, handle: MessageHandler, didConnect: () => void) {
    this.#handle = handle
    this.ended = new Promise(resolve => {
      const end = () => {
        this.#worker.terminate()
        resolve()
      }
      this.#worker.onerror = end
      this.#worker.onmessage = ({ data }: MessageEvent<FromHolder>) => {
        if (data === 'ended') return end()
        if (this.#hasEnded) return
        if (data === 'connected') return didConnect()
        this.#tell('more')
        for (const [id, message] of data) void this.#handleMessage(id, message)
      }
    })
    this.#tell({ address, identity })
  }

  /** Asks for a sign of life: a dead connection looks open until something is sent. */
  ping() {
    this.#tell('ping')
  }

  /** Messages that are still on their way from the worker don't count: somebody else may be signed in by now. */
  end() {
    this.#hasEnded = true
    this.#tell('end')
  }

  async #handleMessage(id: number, message: string) {
    if (!(await this.#handle(message))) return
    // Messages that are stored together are done with together.
    if (!this.#done.length) queueMicrotask(() => this.#tell({ done: this.#done.splice(0) }))
    this.#done.push(id)
  }

  #tell(message: ToHolder) {
    this.#worker.postMessage(message)
  }
}
