import type { PrefEntity } from './pref_entity'

type Entry = PrefEntity<string> | PrefEntity<number> | PrefEntity<boolean>
type ValueOf<E> = E extends PrefEntity<infer T> ? T : never

/**
 * Gives an object the entries as plain fields. They hold nothing of their own, so nothing of one user is left in
 * them for the next.
 */
export function withStoredFields<Entries extends Record<string, Entry>, Target extends object>(
  entries: Entries,
  target: Target,
): Target & { [K in keyof Entries]: ValueOf<Entries[K]> } {
  for (const [name, entry] of Object.entries<Entry>(entries))
    Object.defineProperty(target, name, {
      enumerable: true,
      get: () => entry.getValue(),
      set(value: never) {
        entry.setVal(value)
      },
    })
  return target as never
}
