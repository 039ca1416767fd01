import { signOut } from '../manager/account/sign_in'
import { appNavigator } from '../navigation/navigator'
import { confirmDialog } from './dialogs/confirm_dialog'

/** Ends on the sign-in page, also when the database can't be closed: nobody is signed in by then. */
export const leaveAccount = (why?: { isClosed: boolean }) =>
  signOut(why).finally(() => void appNavigator.pushAlone('/login'))

export async function askToSignOut() {
  if (await confirmDialog('确定退出当前账号？')) await leaveAccount()
}
