import { RelationType } from '../../../model/enum/enums'
import type { User } from '../../../model/user'
import { BottomMenuAction } from '../../../widget/dialogs/bottom_menu'

/** What the More button of somebody else's profile offers. */
export function profileMenu(user: User, relation: RelationType, isCollected: boolean): BottomMenuAction[] {
  const { RemarkUser, DeleteUser, CollectionUser, CancelCollectionUser } = BottomMenuAction
  const collect = isCollected ? CancelCollectionUser : CollectionUser
  if (relation !== RelationType.Friend) return [collect]
  if (!user.isActive) return [RemarkUser, DeleteUser]
  return user.isSystemAccount ? [collect] : [RemarkUser, collect, DeleteUser]
}
