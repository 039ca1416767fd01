import type { Statement, StatementResult } from '../channel/phone'
import type { Database } from './database'

interface Request {
  statements: Statement[]
  resolve: (results: StatementResult[]) => void
  reject: (error: unknown) => void
}

/**
 * Makes one transaction of all that is asked for while another is being written, since writing a transaction takes
 * longer than its rows. Each request still takes effect as a whole, in the order of asking, or fails alone.
 */
export class GroupCommit {
  #waiting: Request[] = []
  #isBusy = false

  constructor(private readonly database: Database) {}

  run(statements: Statement[]): Promise<StatementResult[]> {
    return new Promise((resolve, reject) => {
      this.#waiting.push({ statements, resolve, reject })
      if (!this.#isBusy) void this.#work()
    })
  }

  async #work() {
    this.#isBusy = true
    while (this.#waiting.length) await this.#commit(this.#waiting.splice(0))
    this.#isBusy = false
  }

  async #commit(requests: Request[]): Promise<void> {
    try {
      const results = await this.database.run(requests.flatMap(({ statements }) => statements))
      let start = 0
      for (const { statements, resolve } of requests)
        resolve(results.slice(start, (start += statements.length)))
    } catch (error) {
      if (requests.length === 1) requests[0]!.reject(error)
      else for (const request of requests) await this.#commit([request])
    }
  }
}
