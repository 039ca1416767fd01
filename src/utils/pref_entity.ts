import { phone } from '../channel/phone'

/** One typed entry of the preference store, under a fixed key. */
export class PrefEntity<T extends string | number | boolean | string[]> {
  constructor(
    readonly key: string,
    readonly defaultValue: T,
  ) {}

  /** A list is the caller's own: he may change it. */
  getValue(): T {
    return JSON.parse(phone().storage.get(this.key) ?? JSON.stringify(this.defaultValue)) as T
  }

  get isStored(): boolean {
    return phone().storage.get(this.key) !== undefined
  }

  setVal(value: T) {
    phone().storage.set(this.key, JSON.stringify(value))
  }

  reset() {
    this.setVal(this.defaultValue)
  }
}
