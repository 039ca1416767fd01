import { type SimpleUser, User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'

/** The profile shows what is given until it has loaded the rest. */
export const openProfile = (user: User | SimpleUser) =>
  void appNavigator.push('/user_profile', { user: user instanceof User ? user : User.fromSimpleUser(user) })
