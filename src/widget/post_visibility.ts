import { MediaPermissionType } from '../model/enum/enums'
import { IconType } from './icons/icon_type'

const { PublicReadable, FriendsReadable, SelfReadable, SomeFriendsReadable, SomeFriendsUnReadable } =
  MediaPermissionType

/** Who may see a post, as the user is offered it. */
export const permissionOptions = [
  { value: PublicReadable, icon: IconType.PublicRead, title: '公开', description: '所有人可见' },
  { value: FriendsReadable, icon: IconType.FriendsRead, title: '好友可见', description: '仅好友可见' },
  { value: SelfReadable, icon: IconType.SelfRead, title: '仅自己可见', description: '仅自己可见' },
  {
    value: SomeFriendsReadable,
    icon: IconType.SomePeopleRead,
    title: '部分可见',
    description: '部分用户可见',
  },
  {
    value: SomeFriendsUnReadable,
    icon: IconType.SomePeopleCannotRead,
    title: '谁不可见',
    description: '部分用户不可见',
  },
]

/** Whether this kind names people: those who alone may see the post, or those who may not. */
export const isPartial = (kind: MediaPermissionType) =>
  kind === SomeFriendsReadable || kind === SomeFriendsUnReadable
