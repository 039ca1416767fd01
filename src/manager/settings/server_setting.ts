import { OwnChanges } from '../../answers/own_changes'
import type { Cancel } from '../../eventbus/event_bus'
import { account } from '../../model/account'
import type { BaseResponse } from '../../net/response/base_response'
import { isUnsure } from '../../net/response/failure_code'
import { showErrorSnackBar } from '../../utils/message'

/** Where the values lie that the server has confirmed. */
interface Store<Value> {
  getValue(id: string): Value
  setVal(value: Value, id: string): unknown
}

/** Where the store's values come from. */
interface Source {
  /** What was asked for before is out of date. */
  noteChange?(): void
  /** Reads anew what the server has. The user waits for that before he hears of a failure. */
  runAnew(): Promise<unknown>
}

/**
 * A setting that the server keeps, one for everything or one for each conversation, by its id. A change shows at once, and
 * is stored when the server has accepted it.
 */
export class ServerSetting<Value extends boolean | number> {
  readonly #changes = new OwnChanges<{ id: string; value: Value }>()

  constructor(
    private readonly store: Store<Value>,
    private readonly send: (value: Value, id: string) => Promise<BaseResponse>,
    private readonly source: Source,
  ) {}

  get value(): Value {
    return this.valueFor('')
  }

  valueFor(id: string): Value {
    return this.#changes.applyTo({ id, value: this.store.getValue(id) }, this.#changes.mark).value
  }

  /** A reply may outlive the screen that asked, and find the next one open. */
  watch(changed: () => void): Cancel {
    return this.#changes.watch(changed)
  }

  async change(value: Value, id = '') {
    const isSameAccount = account.watch()
    const reply = await this.#changes.save(id, { value }, async () => {
      const sent = await this.send(value, id)
      if (!isSameAccount()) return sent
      if (sent.code === 0) {
        this.source.noteChange?.()
        this.store.setVal(value, id)
      }
      // It may hold all the same, such as that strangers may comment.
      if (isUnsure(sent)) await this.source.runAnew()
      return sent
    })
    if (reply?.code && this.valueFor(id) !== value) showErrorSnackBar(reply.msg)
  }
}
