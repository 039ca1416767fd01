import { type FromHolder, holdConnection, type ToHolder } from '../../net/push_holder'

/** Node has no such workers. The app's own starts only this one by itself, and here it runs beside it. */
class PushWorker {
  onmessage?: (event: { data: FromHolder }) => void
  readonly #hear = holdConnection(data => queueMicrotask(() => this.onmessage?.({ data })))

  postMessage(message: ToHolder) {
    queueMicrotask(() => this.#hear(message))
  }

  terminate() {
    this.onmessage = undefined
  }
}

globalThis.Worker ??= PushWorker as unknown as typeof Worker
