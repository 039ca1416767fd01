import type { Statement, StatementResult } from '../../channel/phone'

const change = /^(INSERT|UPDATE|DELETE)\b/
const tableOfMessages = /\bchat[\da-f]{32}\b/

const followers = new Set<ChangedTables>()

/** The conversations' tables that have been written since they were last taken, by whomever. */
export class ChangedTables {
  #tables = new Set<string>()

  constructor() {
    followers.add(this)
  }

  note(table: string) {
    this.#tables.add(table)
  }

  take(): Set<string> {
    const tables = this.#tables
    this.#tables = new Set()
    return tables
  }

  end() {
    followers.delete(this)
  }
}

export function noteTable(table: string) {
  for (const follower of followers) follower.note(table)
}

/**
 * For `Database` alone, once a transaction is over. One that failed, without results, may have taken effect. What puts a
 * conversation into the list names its table, too.
 */
export function noteChanges(statements: Statement[], results?: StatementResult[]) {
  for (const [index, { sql }] of statements.entries()) {
    const mayHaveChanged = !results || results[index]!.changes > 0
    const [table] = (mayHaveChanged && change.test(sql) && tableOfMessages.exec(sql)) || []
    if (table) noteTable(table)
  }
}
