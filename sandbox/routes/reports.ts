import { route } from '../api'
import { table } from '../world'

/** What phones and people complain about, whatever its fields are called: read it in the data file. */
const reports = table<{ path: string; userId: string; sent: string; createdAt: number }>('reports')

for (const path of ['/exception/add_exception', '/complaint/add_complaint']) {
  route(path, ({ user, body, world, now }) => {
    const sent = JSON.stringify(body.json)
    reports(world).set(world.newId(), { path, userId: user.id, sent, createdAt: now })
    if (path.startsWith('/exception')) console.error(`The app reports: ${body.text('content')}`)
  })
}

route('/feedback/get_questions', () => [
  {
    question: '没收到验证码怎么办？',
    answer: '请检查手机号或邮箱是否填写正确，并查看垃圾短信和垃圾邮件，一分钟后可以重新获取。',
  },
  {
    question: '怎样添加好友？',
    answer: '在“好友”页点击右上角的“添加好友”图标，可以搜索用户、扫描二维码或从推荐用户中添加。',
  },
  {
    question: '发出的消息能撤回吗？',
    answer: '七天内可以。长按消息，选择“撤回”，对方的手机上也会一并撤回。',
  },
  {
    question: '图片为什么打不开了？',
    answer: '图片和视频在服务器上只保存一段时间，喜欢的请及时收藏或保存到手机。',
  },
  {
    question: '怎样更换语音的音色？',
    answer: '在AI语音机器人页面选择一个音色并点击“使用”，唤醒后就可以用它发送语音。',
  },
])
