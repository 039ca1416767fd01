import { history, welcome } from './api'
import { cast, demoId } from './demo_cast'
import { connect, personOf } from './people'

/** Friends of every new account whose names don't begin with a Chinese character. */
const friends: Parameters<typeof cast>[1][] = [
  {
    account: 'alice',
    name: 'Alice',
    gender: 2,
    description: '中文还在学，请说慢一点。',
    look: { background: 'BDE0FE', clothes: 'D1495B', hair: 'C68B3C', hairstyle: 'long' },
  },
  {
    account: 'notfound',
    name: '404同学',
    gender: 1,
    description: '你要找的人不在这里。',
    look: { background: 'CDEAC0', clothes: '33415C', hair: '2B2523', hairstyle: 'short', glasses: true },
  },
]

const friendGroups: [groupName: string, accounts: string[]][] = [
  ['大学校友', ['zhangsan', 'lixiaoyu', 'alice', 'notfound']],
  // The last of them is no friend.
  ['球友', ['wangdapeng', 'zhouyiming', 'sunyue']],
]

history(tools => {
  for (const role of friends) cast(tools, role)
})

welcome(async ({ world, as }, user) => {
  for (const { account } of friends) connect(world, user, personOf(world, demoId(account)))
  for (const [groupName, accounts] of friendGroups)
    await as(user.id, '/group/add_group_and_members', { groupName, memberIds: accounts.map(demoId) })
})
