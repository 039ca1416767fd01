// A push that can't be read now never can. It is reported and done with all the same, since a broker sends nothing
// more to a client that leaves too many unacknowledged.
import { FormatError, isMap, type JsonRecord, type RecordType } from '../../model/json'
import { fireException, readableOf } from '../../utils/exceptions'

/** Of a text that is no JSON, or of JSON that isn't what it should be. */
export const isReadingError = (error: unknown) => error instanceof FormatError || error instanceof SyntaxError

/** Acts on something pushed; if that turns out to be unreadable, it is only reported. */
export async function unlessUnreadable(act: () => void | Promise<void>) {
  try {
    await act()
  } catch (error) {
    if (!isReadingError(error)) throw error
    fireException(error)
  }
}

/** The list under `key` of a pushed batch, without the entries that can't be read. */
export function readableIn<Key extends string, Batch extends JsonRecord & Record<Key, unknown[]>>(
  data: unknown,
  batch: RecordType<Batch>,
  key: Key,
): Batch[Key][number][] {
  if (!isMap(data) || !Array.isArray(data[key])) return batch.fromJson(data)[key]
  return readableOf(data[key], entry => batch.fromJson({ [key]: [entry], startPushTs: 0 })[key][0]!)
}
