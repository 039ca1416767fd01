import { permissions } from '../channel/permissions'
import type { PermissionKind } from '../model/enum/app_state'
import { appNavigator } from '../navigation/navigator'

/**
 * Whether a feature may go on: everything that needs a permission asks here first. When the phone no longer
 * asks him, he is told where to change that.
 */
export async function checkShowPermissionDialog(permission: PermissionKind): Promise<boolean> {
  const status = await permissions.status(permission)
  if (status === 'granted') return true
  if (status === 'prompt') return permissions.request(permission)
  void appNavigator.push('/permissionDialog', { permission })
  return false
}
