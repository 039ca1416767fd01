import type { PermissionKind } from '../model/enum/app_state'
import { flag, text } from '../model/json'
import { methodChannel } from './method_channel'

const call = methodChannel('permissions')

/** What the user must allow before the app may use it. */
export const permissions = {
  /** "granted"; "prompt" as long as the phone would ask the user; "denied" once it no longer does. */
  status: (permission: PermissionKind) => call('status', text(), { permission }),
  /** Has the phone ask the user, and gives whether he agrees. */
  request: (permission: PermissionKind) => call('request', flag(), { permission }),
}
