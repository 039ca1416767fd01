import { MQTTMessageType } from '../src/model/push_message'
import { visit, type Tools } from './api'
import { attachSpeech } from './attachments'
import { demoIdOf } from './demo_cast'
import { isPlayed, pitchOf } from './demo_people'
import { personOf } from './people'
import { keepStatus, statusOf } from './routes/status'
import { speak } from './speech'

const shown: [name: string, condition: string, says?: string][] = [
  ['李小雨', '[听音乐]', '单曲循环一整天，有事请留言。'],
  ['王大鹏', '[出差]'],
  ['陈晨', '[喝奶茶]'],
]
/** In seconds: how old a new one seems. */
const age = 40 * 60

async function renew(tools: Tools, userId: string, condition: string, says?: string) {
  const id = tools.world.newId()
  const audio = says ? attachSpeech(tools, userId, id, await speak(says, pitchOf(userId)), says) : undefined
  keepStatus({ ...tools, now: tools.now - age }, { id, userId, condition, audio })
}

// A status lasts a day, and a phone learns of it only by push.
visit(async (tools, userId) => {
  const { world, now, push } = tools
  const { friendIds } = personOf(world, userId)
  const status = []
  for (const [name, condition, says] of shown) {
    const id = demoIdOf(name)
    if (!isPlayed(world, id) || !friendIds.includes(id)) continue
    if (!statusOf(world, id, now)) await renew(tools, id, condition, says)
    status.push(statusOf(world, id, now))
  }
  if (status.length) push(userId, MQTTMessageType.PushUserStatus, { status })
})
