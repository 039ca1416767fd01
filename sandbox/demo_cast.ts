import { history, welcome, type Tools } from './api'
import { pictures } from './assets'
import { avatarPaths, coverPaths, lastingFolder } from './attachments'
import {
  activeState,
  addPerson,
  connect,
  people,
  personOf,
  serviceAccountId,
  type Person,
  type Profile,
} from './people'
import { portrait, type Look } from './portraits'
import { idLength, type World } from './world'

interface Role extends Partial<Profile> {
  /** Signs in as this person, with "@example.com"; then it is no longer played. */
  account: string
  look?: Look
  cover?: keyof typeof pictures
  needVerify?: boolean
}

/** The same from reset to reset, and as long as any other id. */
export const demoId = (account: string) => `demo${account}`.padEnd(idLength, '0')
const idOf = ({ account }: Role) => demoId(account)

const places = { area: '北京市', district: '朝阳区' }
const born = (date: string) => Date.parse(date) / 1000

/** Friends of every new account. */
const friends: Role[] = [
  {
    account: 'zhangsan',
    name: '张三',
    gender: 1,
    birthday: born('1995-03-05'),
    description: '喜欢跑步，也喜欢跑步以后的火锅。',
    ...places,
    cover: 'sunset',
    look: { background: '8EC5FC', clothes: '3D6FB6', hair: '2B2523', hairstyle: 'short' },
  },
  {
    account: 'zhangsanfeng',
    name: '张三丰',
    gender: 1,
    description: '太极一百年。',
    area: '湖北省',
    district: '十堰市',
    look: { background: 'D9D4C5', clothes: '5A6B62', hair: 'C9C9C6', hairstyle: 'bun' },
  },
  {
    account: 'lixiaoyu',
    name: '李小雨',
    gender: 2,
    birthday: born('1998-06-21'),
    description: '下雨天最适合听歌 🎧',
    area: '浙江省',
    district: '杭州市',
    cover: 'lake',
    verificationInfo: 'zelmar音乐人',
    look: { background: 'A8E6CF', clothes: 'F2C94C', hair: '4A2F27', hairstyle: 'long' },
  },
  {
    account: 'wangdapeng',
    name: '王大鹏',
    gender: 1,
    description: '摄影，骑行，修东西。',
    cover: 'city',
    verificationInfo: '摄影协会会员',
    look: { background: 'FFD3A5', clothes: '7A4E3A', hair: '1F1B1A', hairstyle: 'short', glasses: true },
  },
  {
    account: 'chenchen',
    name: '陈晨',
    gender: 2,
    description: '早起的人有早饭吃。',
    area: '上海市',
    look: { background: 'FBC2EB', clothes: '8E5EA2', hair: '2B2523', hairstyle: 'bun', glasses: true },
  },
  {
    account: 'linxia',
    name: '林夏',
    gender: 2,
    description: '在学吉他，邻居已经搬走了。',
    look: { background: 'FDE68A', clothes: '2FA4A9', hair: '7B4B2A', hairstyle: 'long' },
  },
  {
    account: 'zhaomin',
    name: '赵敏',
    gender: 2,
    look: { background: 'C3B1E1', clothes: 'E8615A', hair: '1F1B1A', hairstyle: 'long', glasses: true },
  },
  // Has chosen a colour in place of a picture.
  {
    account: 'zhouyiming',
    name: '周一鸣',
    gender: 1,
    description: '头像以后再说。',
    ...colourAvatar('3366CC'),
  },
]

function colourAvatar(hex: string) {
  const colour = `0xFF${hex}`
  return { avatarThumbnail: colour, avatarMedium: colour, avatarLarge: colour }
}

const stranger: Role = {
  account: 'sunyue',
  name: '孙悦',
  gender: 2,
  description: '加我之前先打个招呼吧。',
  needVerify: true,
  cover: 'nightSea',
  look: { background: 'F6A6A6', clothes: '47617F', hair: '4A2F27', hairstyle: 'bun' },
}

const serviceAccount: Role = {
  account: 'service',
  id: serviceAccountId,
  userType: 2,
  name: '意见反馈',
  description: '有什么想说的，写给我们。',
  look: { background: 'D7FF24', clothes: '222222', hair: '3A3A3A', hairstyle: 'short', glasses: true },
}

/** People one meets in large groups; the last one has never chosen a name. */
const neighbours: Role[] = (
  '钱多多 吴桐 郑浩然 冯小小 褚时 卫兰 蒋欣欣 沈佳怡 韩梅 杨帆 ' +
  '朱迪 秦朗 尤佳 许诺 何必 吕布布 施展 孔明亮 曹小冲 '
)
  .split(' ')
  .map((name, at) => ({ account: `neighbour${String.fromCharCode(97 + at)}`, name }))

const joinedDaysAgo = 400

export function cast(tools: Tools, { account, look, cover, needVerify = false, ...role }: Role) {
  const profile = { id: demoId(account), ...role }
  const createdAt = tools.now - joinedDaysAgo * 24 * 3600
  if (look) {
    const key = `${lastingFolder(profile.id, 'portrait')}/image`
    tools.storage.put(key, portrait(look), 'image/png')
    Object.assign(profile, avatarPaths(key))
  }
  if (cover) {
    const key = `${lastingFolder(profile.id, 'cover')}/image`
    tools.storage.put(key, pictures[cover], 'image/jpeg')
    Object.assign(profile, coverPaths(key))
  }
  const email = `${account}@example.com`
  return addPerson(tools, { ...profile, createdAt }, { isDemo: true, needVerify, email })
}

history(tools => {
  const circle = friends.map(role => cast(tools, role))
  for (const role of [stranger, serviceAccount, ...neighbours]) cast(tools, role)
  for (const [at, one] of circle.entries())
    for (const other of circle.slice(at + 1)) connect(tools.world, one, other)
})

const everybody = [...friends, stranger, ...neighbours]
/** Those of whom the demo groups are made, the closest friends first. */
export const groupCandidates = everybody.map(idOf)

/** By the name that the person has at first. */
export const demoIdOf = (name: string) => idOf(everybody.find(role => role.name === name)!)

/** Whoever else uses this sandbox is a friend, too: two windows can write to each other at once. */
export const otherUsers = (world: World, user: Person) =>
  [...people(world).values()].filter(
    person => !person.isDemo && person !== user && person.profile.state === activeState,
  )

welcome(async (tools, user) => {
  const { world } = tools
  for (const id of [serviceAccountId, ...friends.map(idOf)]) connect(world, user, personOf(world, id))
  for (const person of otherUsers(world, user)) connect(world, person, user)
  user.remarks.set(demoId('wangdapeng'), '鹏哥')
  await tools.as(user.id, '/chat_setting/set_do_not_disturb', {
    sessionId: demoId('zhaomin'),
    doNotDisturb: 1,
  })
})
