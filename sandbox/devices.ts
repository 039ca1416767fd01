import { LoginRecord } from '../src/model/login_record'
import type { Body, Tools } from './api'
import { table } from './world'

type Device = Omit<LoginRecord, 'displayName' | 'toJson'>

/** User id to the devices that signed in to that account, by their own id. */
const devices = table<Map<string, Device>>('devices')

export const devicesOf = ({ world }: Pick<Tools, 'world'>, userId: string): Map<string, Device> => {
  const known = devices(world).get(userId)
  if (known) return known
  const none = new Map<string, Device>()
  devices(world).set(userId, none)
  return none
}

export function rememberDevice(tools: Pick<Tools, 'world' | 'now'>, userId: string, body: Body) {
  const [platform, uuid, brand, name, systemVersion] = [
    'platform',
    'uuid',
    'brand',
    'name',
    'systemVersion',
  ].map(body.text) as [string, string, string, string, string]
  const place = { ipLocation: '本机', loginTime: tools.now }
  devicesOf(tools, userId).set(uuid, { platform, uuid, brand, name, systemVersion, ...place })
}
