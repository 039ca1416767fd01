import { isMap, type Field, type JsonMap } from '../../model/json'
import { Network } from '../network'
import { BaseResponse } from '../response/base_response'
import type { FailureCode } from '../response/failure_code'

/** The view of a successful reply, or a failure. Once `code` has been looked at, the type is the right one. */
export type Reply<View = BaseResponse> =
  | (View & { readonly code: 0 })
  | (BaseResponse & { readonly code: FailureCode })

/**
 * What a request carries, in the order in which it is written. A field (`text()`) is given by the caller. A plain
 * value is sent unless the caller gives another. A function is called for each request, with what the caller gave,
 * and its result is sent.
 */
export type BodyKeys = Record<string, unknown>

type Given = { read(value: unknown, key: string): unknown }
type Added = (body: never) => unknown
export type BodyOf<Keys extends BodyKeys> = {
  [K in keyof Keys as Keys[K] extends Given ? K : never]: Keys[K] extends Field<infer T> ? T : never
} & { [K in keyof Keys as Keys[K] extends Given | Added ? never : K]?: Keys[K] }

export interface Endpoint<Keys extends BodyKeys = BodyKeys, View = BaseResponse> {
  (...body: object extends BodyOf<Keys> ? [BodyOf<Keys>?] : [BodyOf<Keys>]): Promise<Reply<View>>
  path: string
  keys: Keys
}

type ViewType<View> = new (...envelope: ConstructorParameters<typeof BaseResponse>) => View

/** A method that posts its argument to `path` and gives the reply as `View`. */
export function post<Keys extends BodyKeys, View extends BaseResponse = BaseResponse>(
  path: string,
  keys: Keys,
  view?: ViewType<View>,
): Endpoint<Keys, View> {
  const send = async (body: JsonMap = {}) => seenAs(view, await Network.request(path, writeBody(keys, body)))
  return Object.assign(send as never, { path, keys })
}

export function seenAs<View>(view: ViewType<View> | undefined, reply: BaseResponse) {
  const isView = view && reply.code === 0
  return (isView ? new view(reply.code, reply.msg, reply.data) : reply) as Reply<View>
}

const isField = (value: unknown): value is Field<unknown> => isMap(value) && 'read' in value

export function writeBody(keys: BodyKeys, body: JsonMap): JsonMap {
  const entries = Object.entries(keys).map(([key, value]) => {
    if (typeof value === 'function') return [key, value(body)]
    return [key, isField(value) ? value.write(body[key]) : (body[key] ?? value)]
  })
  return Object.fromEntries(entries)
}
