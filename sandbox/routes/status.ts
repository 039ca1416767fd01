import { Audio } from '../../src/model/audio'
import { MQTTMessageType } from '../../src/model/push_message'
import { Status } from '../../src/model/status'
import { route, type Tools } from '../api'
import { voiceOf, type Plain } from '../attachments'
import { takeGrant } from '../grants'
import { table, type World } from '../world'

const lifetime = 24 * 3600

type KeptStatus = Plain<Omit<Status, 'audio'>> & { audio?: Plain<Audio> }

/** User id to what that person shows at the moment. */
export const statuses = table<KeptStatus>('statuses')

export function statusOf(world: World, userId: string, now: number): Status | undefined {
  const kept = statuses(world).get(userId)
  if (!kept || (kept.createdAt ?? 0) + lifetime < now) return undefined
  return Status.of({ ...kept, audio: kept.audio && Audio.of(kept.audio) })
}

export function keepStatus({ world, now }: Tools, status: KeptStatus & { userId: string }) {
  statuses(world).set(status.userId, { ...status, expiration: lifetime, createdAt: now, updatedAt: now })
}

route('/status/set_ai', async call => {
  const { user, body, world, now, push } = call
  const { objectId: id } = takeGrant(call, body.text('requestId'))
  const condition = body.text('condition')
  const audio = await voiceOf(call, id)
  keepStatus(call, { id, userId: user.id, condition, audio })
  const status = statusOf(world, user.id, now)
  push(user.friendIds, MQTTMessageType.PushUserStatus, { status: [status] })
  return { status }
})
