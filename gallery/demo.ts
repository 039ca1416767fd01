import { DatabaseManager } from '../src/cache/database_manager'
import { installPhone } from '../src/channel/phone'
import { MemoryPhone } from '../src/host/memory/memory_phone'
import { account } from '../src/model/account'
import { ChatGroup } from '../src/model/chat_group'
import { SimpleUser, User } from '../src/model/user'

// A phone that holds nothing; every stored picture is the same one.
const phone = new MemoryPhone()
phone.methods.set('quorbel/oss signUrl', () => new URL('/images/emotion/狗头.png', location.href).href)
installPhone(phone)

account.loginUser = User.of({ id: 'me', name: '我' })
await DatabaseManager.init(account.loginUser)
account.userRemarks.set('li', '李老师')

const names: [id: string, name: string, avatar: string][] = [
  ['li', '李小明', '0xFF3366CC'],
  ['wang', '王芳', 'a/picture'],
  ['zhang', '张三丰', '0xFFF8A045'],
  ['nobody', '', ''],
  ['broken', '颜色坏了', '0xFFzzzzzz'],
]
export const people = names.map(([id, name, avatarThumbnail]) => SimpleUser.of({ id, name, avatarThumbnail }))

export function groupOf(count: number, name = ''): ChatGroup {
  const headerMembers = Array.from({ length: count }, (_, index) => {
    const { id, name, avatarThumbnail } = people[index % people.length]!
    return SimpleUser.of({ id: id + index, name, avatarThumbnail })
  })
  return ChatGroup.of({ id: `group${count}`, name, headerMembers })
}
