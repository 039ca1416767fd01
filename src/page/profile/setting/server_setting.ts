import type { Cancel } from '../../../eventbus/event_bus'
import { account } from '../../../model/account'
import type { BaseResponse } from '../../../net/response/base_response'
import { showErrorSnackBar } from '../../../utils/message'
import { Watchers } from '../../../utils/watchers'

/** Where the value lies that the server has confirmed. */
interface Store<Value> {
  getValue(): Value
  setVal(value: Value): unknown
}

/** A setting that the server keeps. A change shows at once, and is stored when the server has accepted it. */
export class ServerSetting<Value extends boolean | number> {
  /** The changes that wait for their reply and may still decide the value, the oldest first. */
  #underWay: { value: Value; isSameAccount: () => boolean }[] = []
  readonly #watchers = new Watchers()

  constructor(
    private readonly store: Store<Value>,
    private readonly send: (value: Value) => Promise<BaseResponse>,
    /** Hears that what was asked for before is out of date. */
    private readonly noteChange = () => {},
  ) {}

  get value(): Value {
    return this.#underWay.findLast(change => change.isSameAccount())?.value ?? this.store.getValue()
  }

  /** A reply may outlive the screen that asked, and find the next one open. */
  watch(changed: () => void): Cancel {
    return this.#watchers.add(changed)
  }

  async change(value: Value) {
    const change = { value, isSameAccount: account.watch() }
    this.#underWay.push(change)
    this.#watchers.tell()
    const { code, msg } = await this.send(value)
    const place = this.#underWay.indexOf(change)
    this.#underWay = this.#underWay.filter(other => other !== change)
    if (!change.isSameAccount()) return
    if (code !== 0) showErrorSnackBar(msg)
    else if (place >= 0) {
      this.noteChange()
      this.store.setVal(value)
      // Earlier changes are overtaken, however they are answered.
      this.#underWay.splice(0, place)
    }
    this.#watchers.tell()
  }
}
