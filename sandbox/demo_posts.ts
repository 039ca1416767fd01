import { ChatType } from '../src/model/enum/chat_type'
import { MediaPermissionType, ObjectType, SessionType } from '../src/model/enum/enums'
import { history, welcome, type Tools } from './api'
import type { clips, pictures, recordings } from './assets'
import { lastingFolder } from './attachments'
import { demoIdOf } from './demo_cast'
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
  /** Who alone may see it, or may not. */
  named?: string[]
  likes?: string[]
  comments?: [by: string, says: string | { voice: keyof typeof recordings }, answerTo?: string][]
}

const neighbours =
  '钱多多 吴桐 郑浩然 冯小小 褚时 卫兰 蒋欣欣 沈佳怡 韩梅 杨帆 朱迪 秦朗 尤佳 许诺 何必 吕布布 孙悦'.split(
    ' ',
  )
const praise =
  '太美了！ 这是哪座山？ 想去！ 几点到的山顶？ 已设为壁纸。 求机位。 下次带上我。 第二张绝了。 冷不冷？ 等两个小时也值。 什么镜头？ 看哭了。'.split(
    ' ',
  )

/** Newest first, some hours apart. Somebody new sees 25 of them and one of his own: three pages, the last one short. */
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
  {
    by: '陈晨',
    voice: 'morning',
    likes: ['李小雨', '林夏'],
    comments: [
      ['林夏', '起不来……'],
      ['周一鸣', { voice: 'short' }, '林夏'],
    ],
  },
  {
    by: '王大鹏',
    text: '和 @张三 @张三丰 在山顶等了两个小时，值了。',
    album: ['sunset', 'city', 'nightSea'],
    mentions: ['张三', '张三丰'],
    // More of both than come with a post.
    likes: [...neighbours, '张三', '张三丰', '李小雨', '陈晨', '林夏', '赵敏', '周一鸣'],
    comments: [
      ...praise.map((text, at): [string, string] => [neighbours[at]!, text]),
      ['张三丰', '贫道的腿不行了。'],
      ['林夏', { voice: 'song' }],
    ],
  },
  { by: '林夏', text: '海边的最后一晚。', clip: 'landscape', likes: ['李小雨'] },
  { by: '赵敏', text: '竖着拍了一段。', clip: 'portrait' },
  { by: '周一鸣', text: '我也在，换个角度。', clip: 'landscape' },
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
    named: ['张三'],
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
  const assets = assetsOf(tools, userId, id, lastingFolder)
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
    permissionUserIds: (script.named ?? []).map(idOf),
    createdAt: now,
    isDeleted: false,
  })
  for (const name of script.likes ?? []) setLike(tools, idOf(name), ObjectType.Media, id, true)
  for (const [at, [by, says, answerTo]] of (script.comments ?? []).entries()) {
    const commentId = world.newId()
    const parts =
      typeof says === 'string'
        ? { chatType: answerTo ? ChatType.MediaTextReply : ChatType.MediaText, content: says }
        : {
            chatType: answerTo ? ChatType.MediaAudioReply : ChatType.MediaAudio,
            audio: assetsOf(tools, idOf(by), commentId, lastingFolder).voice(says.voice),
          }
    keepMessage(tools, {
      ...parts,
      id: commentId,
      senderId: idOf(by),
      sessionId: answerTo ? idOf(answerTo) : userId,
      sessionType: SessionType.User,
      mediaId: id,
      createdAt: now + (at + 1) * 60,
    })
  }
}

history(tools => {
  const ids = new Map([...people(tools.world).values()].map(({ id, profile }) => [profile.name, id]))
  const idOf = (name: string) => ids.get(name)!
  // Oldest first, as everything is kept.
  for (const [at, script] of [...scripts.entries()].reverse())
    publish({ ...tools, now: tools.now - (at + 1) * hoursApart * 3600 }, script, idOf)
})

/** A new user may read the posts that are only for some friends, so that there is one to be seen. */
welcome(({ world }, { id }) => {
  for (const { userId, permissionType, permissionUserIds } of posts(world).values())
    if (permissionType === MediaPermissionType.SomeFriendsReadable && people(world).get(userId)?.isDemo)
      permissionUserIds.push(id)
})

/** Its readers are demo people, so it reaches the feed of no other user. */
const ownScript: Script = {
  by: '',
  text: '第一次来，先给几位老朋友看看。',
  album: ['lake', 'tea'],
  readers: MediaPermissionType.SomeFriendsReadable,
  named: ['张三', '李小雨', '陈晨'],
  likes: ['李小雨', '张三'],
  comments: [['李小雨', '欢迎欢迎！']],
}

/** A new account has a post of its own, the second in its feed. */
welcome((tools, { id }) =>
  publish({ ...tools, now: tools.now - 1.5 * hoursApart * 3600 }, ownScript, name =>
    name ? demoIdOf(name) : id,
  ),
)
