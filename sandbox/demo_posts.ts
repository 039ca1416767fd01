import { ChatType } from '../src/model/enum/chat_type'
import { MediaPermissionType, ObjectType, SessionType } from '../src/model/enum/enums'
import { history, welcome, type Tools } from './api'
import type { clips, pictures, recordings } from './assets'
import { assetsOf } from './demo_messages'
import { setLike } from './likes'
import { keepMessage } from './messages'
import { people } from './people'
import { posts } from './posts'

interface Script {
  by: string
  text?: string
  album?: (keyof typeof pictures)[]
  clip?: keyof typeof clips
  voice?: keyof typeof recordings
  /** Names of those who are mentioned in the text. */
  mentions?: string[]
  readers?: MediaPermissionType
  likes?: string[]
  comments?: [by: string, text: string, answerTo?: string][]
}

/** Newest first, some hours apart. Somebody new sees 23 of them: three pages, the last one short. */
const scripts: Script[] = [
  {
    by: '李小雨',
    text: '雨停了，湖边一个人都没有。',
    album: ['lake'],
    likes: ['张三', '陈晨', '赵敏'],
    comments: [
      ['张三', '这是哪里？好美！'],
      ['李小雨', '就在学校后面，下次带你去。', '张三'],
      ['陈晨', '我也要去！'],
    ],
  },
  { by: '张三', text: '跑完十公里，奖励自己一杯茶。', album: ['tea', 'sunset'], likes: ['王大鹏'] },
  { by: '陈晨', voice: 'morning', likes: ['李小雨', '林夏'], comments: [['林夏', '起不来……']] },
  {
    by: '王大鹏',
    text: '和 @张三 @张三丰 在山顶等了两个小时，值了。',
    album: ['sunset', 'city', 'nightSea'],
    mentions: ['张三', '张三丰'],
    likes: ['张三', '张三丰', '李小雨', '陈晨', '林夏', '赵敏', '周一鸣'],
    comments: [['张三丰', '贫道的腿不行了。']],
  },
  { by: '林夏', text: '海边的最后一晚。', clip: 'landscape', likes: ['李小雨'] },
  { by: '张三丰', voice: 'story', text: '周末爬山记', comments: [['王大鹏', '一分钟，一口气听完了。']] },
  { by: '赵敏', text: '城市的灯，一盏一盏亮起来。', album: ['city'] },
  { by: '周一鸣', voice: 'short' },
  { by: '李小雨', text: '随手拍的，光很好看。', clip: 'portrait', voice: 'song', likes: ['林夏'] },
  {
    by: '张三',
    text: '给好友们看看我的新茶具。',
    album: ['tea'],
    readers: MediaPermissionType.FriendsReadable,
  },
  {
    by: '陈晨',
    text: '给自己：明天也要早起。',
    album: ['sunset'],
    readers: MediaPermissionType.SelfReadable,
  },
  {
    by: '林夏',
    text: '悄悄告诉你们几个，我会弹三个和弦了。',
    voice: 'song',
    readers: MediaPermissionType.SomeFriendsReadable,
  },
  {
    by: '赵敏',
    text: '张三千万别看见，这是给他准备的生日礼物。',
    album: ['tea', 'lake'],
    readers: MediaPermissionType.SomeFriendsUnReadable,
  },
  { by: '周一鸣', text: '旧手机里翻出来的。', album: ['nightSea'], readers: MediaPermissionType.UnKnown },
  { by: '王大鹏', text: '换了新镜头，先拍湖。', album: ['lake', 'lake'], likes: ['张三'] },
  { by: '李小雨', text: '今天的月亮特别圆。', album: ['nightSea'], likes: ['陈晨', '赵敏'] },
  { by: '张三', text: '早起的人看得见日出。', album: ['sunset'] },
  { by: '陈晨', text: '加班结束，窗外是这样的。', album: ['city'], comments: [['赵敏', '辛苦啦！']] },
  { by: '张三丰', text: '静坐，喝茶。', album: ['tea'], likes: ['王大鹏'] },
  { by: '林夏', text: '练琴第一天。', voice: 'short', comments: [['周一鸣', '听得出来。']] },
  { by: '赵敏', text: '周末去划船吗？', album: ['lake'] },
  { by: '王大鹏', text: '骑到海边，天刚好黑了。', clip: 'landscape' },
  { by: '李小雨', text: '第一次发动态，大家好！', voice: 'morning', likes: ['张三', '陈晨'] },
  { by: '张三', text: '新的一年，多跑步，多喝茶。', album: ['sunset', 'tea', 'lake'] },
  { by: '孙悦', text: '路过的朋友，你好呀。', album: ['nightSea'] },
  // A profile with more than one page of posts. She is nobody's friend at first, so no feed holds them.
  { by: '孙悦', text: '出发，先去有海的地方。', clip: 'landscape' },
  { by: '孙悦', voice: 'song' },
  ...(['lake', 'city', 'tea', 'sunset', 'nightSea'] as const).flatMap((picture, day): Script[] => [
    { by: '孙悦', text: `旅行第${5 - day}天，晚安。` },
    { by: '孙悦', text: `旅行第${5 - day}天。`, album: [picture] },
  ]),
]

const hoursApart = 7

/** Puts a post where a phone would have: everything that belongs to it stands under its id. */
function publish(tools: Tools, script: Script, idOf: (name: string) => string) {
  const { world, now } = tools
  const id = world.newId()
  const userId = idOf(script.by)
  const assets = assetsOf(tools, userId, id)
  const mentions = script.mentions?.map(name => [idOf(name), name])
  posts(world).set(id, {
    id,
    userId,
    content: script.text ?? '',
    atUsers: mentions ? JSON.stringify(Object.fromEntries(mentions)) : '',
    albumPaths: (script.album ?? []).map((name, at) => assets.picture(name, `album/${at}`)),
    audio: script.voice && assets.voice(script.voice),
    video: script.clip && assets.clip(script.clip),
    permissionType: script.readers ?? MediaPermissionType.PublicReadable,
    // Whom the present is for.
    permissionUserIds: script.readers === MediaPermissionType.SomeFriendsUnReadable ? [idOf('张三')] : [],
    createdAt: now,
    isDeleted: false,
  })
  for (const name of script.likes ?? []) setLike(tools, idOf(name), ObjectType.Media, id, true)
  for (const [at, [by, content, answerTo]] of (script.comments ?? []).entries())
    keepMessage(tools, {
      senderId: idOf(by),
      sessionId: answerTo ? idOf(answerTo) : userId,
      sessionType: SessionType.User,
      chatType: answerTo ? ChatType.MediaTextReply : ChatType.MediaText,
      content,
      mediaId: id,
      createdAt: now + (at + 1) * 60,
    })
}

history(tools => {
  const ids = new Map([...people(tools.world).values()].map(({ id, profile }) => [profile.name, id]))
  const idOf = (name: string) => ids.get(name)!
  // Oldest first, as everything is kept.
  for (const [at, script] of [...scripts.entries()].reverse())
    publish({ ...tools, now: tools.now - (at + 1) * hoursApart * 3600 }, script, idOf)
})

/** Who comes new is among the few who may see what only a few may see. */
welcome(({ world }, { id }) => {
  for (const { userId, permissionType, permissionUserIds } of posts(world).values())
    if (permissionType === MediaPermissionType.SomeFriendsReadable && people(world).get(userId)?.isDemo)
      permissionUserIds.push(id)
})
