import type { ObjectType } from '../src/model/enum/enums'
import { Refusal, route, type Call } from './api'
import { table } from './world'

/** What a QR code or shared address stands for, and who made it. */
export interface Code {
  objectType: ObjectType
  objectId: string
  ownerId: string
}

export const codes = table<Code>('codes')

type Show = (call: Call, code: Code, codeId: string) => unknown
const shows = new Map<ObjectType, Show>()

/** Each family says once what a scanner of its codes gets to see. */
export function scannable(objectType: ObjectType, show: Show) {
  shows.set(objectType, show)
}

export const addressOf = (origin: string, codeId: string) => `${origin}/scan?code=${codeId}`

/** The address of a thing, to be shown as a QR code or passed on. */
export function codeUrl({ world, user, origin }: Call, objectType: ObjectType, objectId: string) {
  const code = world.newId()
  codes(world).set(code, { objectType, objectId, ownerId: user.id })
  return { url: addressOf(origin, code) }
}

route('/scan', call => {
  const codeId = call.body.text('code')
  const code = codes(call.world).get(codeId)
  const show = code && shows.get(code.objectType)
  if (!show) throw new Refusal(6040, '二维码已失效')
  return { objectType: code.objectType, object: show(call, code, codeId) }
})
