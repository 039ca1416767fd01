import type { Jobs, Reply, Request } from './worker/editor_worker'

export type ResultOf<Job extends keyof Jobs> = Awaited<ReturnType<Jobs[Job]>>

interface Waiting {
  resolve(result: unknown): void
  reject(error: Error): void
  hear?: (report: unknown) => void
}

/** The page's end of the editor's worker. */
export class Studio {
  readonly #worker = new Worker(new URL('./worker/editor_worker.ts', import.meta.url), { type: 'module' })
  readonly #waiting = new Map<number, Waiting>()
  #requests = 0
  #failure: Error | undefined

  constructor() {
    this.#worker.onmessage = ({ data: reply }: MessageEvent<Reply>) => {
      const waiting = this.#waiting.get(reply.id)
      if ('report' in reply) return waiting?.hear?.(reply.report)
      this.#waiting.delete(reply.id)
      if ('error' in reply) waiting?.reject(new Error(reply.error))
      else waiting?.resolve(reply.result)
    }
    this.#worker.onerror = () => {
      this.#failure = new Error("The editor's worker has failed")
      for (const waiting of this.#waiting.values()) waiting.reject(this.#failure)
      this.#waiting.clear()
    }
  }

  /** A canvas among the arguments is handed over; a function as the last one hears the job's reports. */
  run<Job extends keyof Jobs>(job: Job, ...all: Parameters<Jobs[Job]>): Promise<ResultOf<Job>> {
    const args: unknown[] = all
    const hear = typeof args.at(-1) === 'function' ? (args.pop() as Waiting['hear']) : undefined
    const request: Request = { id: ++this.#requests, job, args, isHeard: hear !== undefined }
    return new Promise((resolve, reject) => {
      if (this.#failure) throw this.#failure
      this.#worker.postMessage(
        request,
        args.filter(arg => arg instanceof OffscreenCanvas),
      )
      this.#waiting.set(request.id, { resolve, reject, hear })
    })
  }

  /** What is still at work never answers. */
  close() {
    this.#worker.terminate()
    this.#waiting.clear()
  }
}
