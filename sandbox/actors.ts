import { AIActor, AIActorChat, AIActorSession } from '../src/model/ai_actor'
import { Audio } from '../src/model/audio'
import { AIActorChatType } from '../src/model/enum/named_enums'
import { SimpleUser } from '../src/model/user'
import { FailureCode } from '../src/net/response/failure_code'
import { Refusal, type Call, type Tools } from './api'
import { avatarPaths, type Plain } from './attachments'
import { personOf } from './people'
import { speakerViews, speakers } from './speakers'
import { pictureSizes } from './storage'
import { table, type World } from './world'

/** A character to chat with. */
export interface Actor extends Pick<
  AIActor,
  'id' | 'userId' | 'name' | 'brief' | 'systemPrompt' | 'descAudioState' | 'isPublic'
> {
  avatar: string
  speakerId: string
  tag: string
  descAudio?: Plain<Audio>
}

/** One conversation of somebody with an actor; a new one begins without memory of the others. */
export interface ActorSession {
  id: string
  userId: string
  actorId: string
}

export interface ActorChat extends Pick<AIActorChat, 'id' | 'senderId' | 'content' | 'state' | 'createdAt'> {
  sessionId: string
  chatType: AIActorChatType
  image?: string
  audio?: Plain<Audio>
}

export const actors = table<Actor>('actors')
export const actorSessions = table<ActorSession>('actorSessions')
export const actorChats = table<ActorChat>('actorChats')

/** The state of what can be shown and played. */
export const generated = 'Generated'

const recordOf = (world: World, actor: Actor) => {
  const { avatar, speakerId: _, tag: __, descAudio, ...plain } = actor
  const userName = personOf(world, actor.userId).profile.name
  return AIActor.of({
    ...plain,
    ...avatarPaths(avatar),
    userName,
    descAudio: descAudio && Audio.of(descAudio),
  })
}

/** The actor with its voice, which the app's own record leaves to the server. */
export async function actorView(tools: Tools, actor: Actor) {
  const speaker = speakers(tools.world).get(actor.speakerId)
  const [voice] = speaker ? await speakerViews(tools, [speaker], '') : []
  return { ...recordOf(tools.world, actor).toJson(), speaker: voice }
}

export function sessionView(world: World, { id, userId, actorId }: ActorSession) {
  const actor = recordOf(world, actors(world).get(actorId)!)
  const { name, avatarThumbnail } = actor
  return AIActorSession.of({
    id,
    userId,
    actor,
    actorUser: SimpleUser.of({ id: actorId, name, avatarThumbnail }),
  })
}

export function chatView({ image, audio, ...chat }: ActorChat): AIActorChat {
  const sizes = image ? pictureSizes(image) : { large: '', medium: '', thumbnail: '' }
  return AIActorChat.of({
    ...chat,
    imageLarge: sizes.large,
    imageMedium: sizes.medium,
    imageThumbnail: sizes.thumbnail,
    audio: audio && Audio.of(audio),
  })
}

/** A private one is there for its maker alone, also when others have talked to it before. */
export const canMeet = (userId: string, { isPublic, userId: makerId }: Actor) =>
  isPublic || makerId === userId

function actorWith(actorId: string, { world, user }: Call): Actor {
  const actor = actors(world).get(actorId)
  if (!actor) throw new Refusal(26001, 'AI角色不存在')
  if (!canMeet(user.id, actor)) throw new Refusal(26002, '没有访问权限')
  return actor
}

/** The actor that a request names, if its sender may meet it. */
export const actorFor = (call: Call) => actorWith(call.body.text('actorId'), call)

export function sessionFor(call: Call): ActorSession {
  const session = actorSessions(call.world).get(call.body.text('sessionId'))
  if (session?.userId !== call.user.id) throw new Refusal(FailureCode.NoActorSession, '对话不存在')
  actorWith(session.actorId, call)
  return session
}

/** Newest first. */
export const sessionsOf = (world: World, userId: string, actorId?: string) =>
  [...actorSessions(world).values()]
    .filter(session => session.userId === userId && (!actorId || session.actorId === actorId))
    .filter(session => canMeet(userId, actors(world).get(session.actorId)!))
    .reverse()

/** Newest first. */
export const chatsOf = (world: World, sessionId: string) =>
  [...actorChats(world).values()].filter(chat => chat.sessionId === sessionId).reverse()

export function addActorChat(
  { world, now }: Tools,
  chat: Pick<ActorChat, 'sessionId' | 'senderId' | 'chatType'> & Partial<ActorChat>,
): ActorChat {
  const added = { id: world.newId(), content: '', state: generated, createdAt: now, ...chat }
  actorChats(world).set(added.id, added)
  return added
}

/** In pixels: portraits are shown nearly as wide as the screen. */
export const portraitSize = 640

export const actorTags = ['推荐', '陪伴', '学习', '生活']
