import { account } from '../../model/account'
import { isMap, type Field, type JsonMap } from '../../model/json'
import { pause } from '../../utils/pause'
import { HttpRequestType, Network } from '../network'
import { askServer } from '../questions'
import { BaseResponse } from '../response/base_response'
import { FailureCode, isUnsure } from '../response/failure_code'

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

/** An endpoint that only asks: whoever lacks its answer may ask again, and so may the app by itself. */
export interface Question<Keys extends BodyKeys = BodyKeys, View = BaseResponse> extends Endpoint<
  Keys,
  View
> {
  isQuestion: true
}

/** A method that posts its argument to `path` and gives the reply as `View`. Nothing on the server changes by it. */
export const ask = <Keys extends BodyKeys, View extends BaseResponse = BaseResponse>(
  path: string,
  keys: Keys,
  view?: ViewType<View>,
): Question<Keys, View> =>
  Object.assign(
    endpoint(path, keys, view, body => askServer(path, body)),
    { isQuestion: true as const },
  )

/** One step of what the user is doing, such as a code that he asks for. If it fails, he takes it again. */
export const post = <Keys extends BodyKeys, View extends BaseResponse = BaseResponse>(
  path: string,
  keys: Keys,
  view?: ViewType<View>,
) => endpoint(path, keys, view, body => Network.request(path, body))

/**
 * Changes something, and does no harm when it arrives twice. After a lost reply it is asked for once more, unless
 * something newer has been asked about the same thing: by the same row, or by one with the same `subject`.
 */
export const change = <Keys extends BodyKeys, View extends BaseResponse = BaseResponse>(
  path: string,
  keys: Keys,
  view?: ViewType<View>,
  subject = path,
) => endpoint(path, keys, view, body => requestChange(path, body, thingIn(subject, keys, body)))

/** A change that ends something. The refusal with the code `gone` says that it had ended already, which is as good. */
export const removal = <Keys extends BodyKeys>(path: string, keys: Keys, gone: FailureCode) =>
  endpoint(path, keys, undefined, async body => {
    const reply = await requestChange(path, body, thingIn(path, keys, body))
    return reply.code === gone ? new BaseResponse(0, '') : reply
  })

/**
 * Makes something, such as a message or a group: a second request makes another. After a lost reply whoever asked for it
 * looks first whether it is there. A `change` of the same `subject` isn't repeated after it.
 */
export const make = <Keys extends BodyKeys, View extends BaseResponse = BaseResponse>(
  path: string,
  keys: Keys,
  view?: ViewType<View>,
  subject = path,
) =>
  endpoint(path, keys, view, body => {
    latest.delete(thingIn(subject, keys, body))
    return Network.request(path, body)
  })

function endpoint<Keys extends BodyKeys, View extends BaseResponse>(
  path: string,
  keys: Keys,
  view: ViewType<View> | undefined,
  request: (body: JsonMap) => Promise<BaseResponse>,
): Endpoint<Keys, View> {
  const send = async (body: JsonMap = {}) => seenAs(view, await request(writeBody(keys, body)))
  return Object.assign(send as never, { path, keys })
}

/** In milliseconds: what took the reply, such as a change of network, is mostly over by then. */
const pauseBeforeRepeat = 1000
/** In milliseconds: the user has waited for the first reply already, mostly on a dead connection. */
const longestRepeat = 10_000

async function requestTwice(path: string, body: JsonMap, isWanted = () => true): Promise<BaseResponse> {
  const isSameAccount = account.watch()
  const reply = await Network.request(path, body)
  if (!isUnsure(reply) || !isSameAccount()) return reply
  await pause(pauseBeforeRepeat)
  if (!isSameAccount() || !isWanted()) return reply
  const second = await Network.request(path, body, false, HttpRequestType.POST, { patience: longestRepeat })
  // Nothing was sent: what became of the first is as unknown as before.
  if (second.code === FailureCode.Offline) return reply
  const { code, msg, data } = second
  return new BaseResponse(code, msg, data, true)
}

/** Of each thing that is being changed, the request that was made last. */
const latest = new Map<string, JsonMap>()

async function requestChange(path: string, body: JsonMap, thing: string): Promise<BaseResponse> {
  const isLatest = () => latest.get(thing) === body
  latest.set(thing, body)
  try {
    return await requestTwice(path, body, isLatest)
  } finally {
    if (isLatest()) latest.delete(thing)
  }
}

/** What a request changes: its subject, of whatever its naming fields name. */
const thingIn = (subject: string, keys: BodyKeys, body: JsonMap): string =>
  [
    subject,
    ...Object.keys(keys)
      .filter(key => isNaming(keys[key]))
      .map(key => body[key]),
  ].join()

const isNaming = (key: unknown) => isField(key) && 'isNaming' in key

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
