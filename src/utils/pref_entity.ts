import { phone } from '../channel/phone'

/** One typed entry of the preference store, under a fixed key. */
export class PrefEntity<T extends string | number | boolean | string[]> {
  constructor(
    readonly key: string,
    readonly defaultValue: T,
  ) {}

  getValue(): T {
    const stored = phone().storage.get(this.key)
    return stored === undefined ? this.defaultValue : (JSON.parse(stored) as T)
  }

  setVal(value: T) {
    phone().storage.set(this.key, JSON.stringify(value))
  }

  reset() {
    this.setVal(this.defaultValue)
  }
}
