import { NotificationType } from '../src/model/enum/enums'
import { MQTTMessageType } from '../src/model/push_message'
import { history, type Tools } from './api'
import type { Group } from './chat_groups'
import { demoIdOf } from './demo_cast'
import { createGroup } from './group_changes'
import { notify } from './notifications'
import { type Person, serviceAccountId, userOf } from './people'

const idsOf = (names: string) => names.split(' ').map(demoIdOf)

// Groups that nobody new belongs to. They are joined by the code that one of their members shows.
history(tools => {
  createGroup(tools, demoIdOf('王大鹏'), idsOf('张三 林夏 吴桐'), '骑行队')
  createGroup(tools, demoIdOf('林夏'), idsOf('李小雨 赵敏'), '吉他社').needConfirmInvitation = 1
})

/** A group that the user leads, and whose newcomers the user has to confirm. */
export function foundBookClub(tools: Tools, user: Person): Group {
  const club = createGroup(tools, user.id, idsOf('李小雨 陈晨 林夏'), '读书会')
  club.needConfirmInvitation = 1
  return club
}

/** What waits in a newcomer's notifications. The requests are real ones, which can be accepted. */
export async function sendRequests(tools: Tools, user: Person, { id: chatGroupId }: Group) {
  const { as, world } = tools
  notify(tools, user.id, MQTTMessageType.PushNotifications, NotificationType.OfficialAnnouncement, {
    user: userOf(world, serviceAccountId),
    title: '欢迎来到zelmar',
    description:
      '在这里，你可以用声音和朋友聊天、发动态，也可以克隆自己的声音。\n请友善待人，不要向陌生人透露验证码。',
  })

  const friendRequest = { friendId: user.id, description: '你好，我是住在你楼上的韩梅。' }
  await as(demoIdOf('韩梅'), '/friend/add_friend_request', friendRequest)

  const { url } = (await as(demoIdOf('陈晨'), '/chat_group/get_profile_url', { chatGroupId })) as {
    url: string
  }
  await as(demoIdOf('孙悦'), '/chat_group/join_from_qrcode', { profileId: url.split('=').at(-1) })

  const memberIds = idsOf('张三 张三丰 王大鹏 赵敏 周一鸣 钱多多 吴桐')
  await as(demoIdOf('李小雨'), '/chat_group/add_members', { chatGroupId, memberIds })
}
