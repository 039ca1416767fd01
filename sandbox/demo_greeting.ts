import type { Chat } from '../src/model/chat'
import { ChatType } from '../src/model/enum/chat_type'
import { ObjectType, SessionType } from '../src/model/enum/enums'
import { mentionAllId, mentionAllName } from '../src/model/mentions'
import { MQTTMessageType } from '../src/model/push_message'
import { Body, type Tools } from './api'
import type { Group } from './chat_groups'
import { demoIdOf, groupCandidates, otherUsers } from './demo_cast'
import { assetMessage } from './demo_messages'
import { isPlayed, pitchOf, toUser, write } from './demo_people'
import { foundBookClub, sendRequests } from './demo_requests'
import { amongHikers, amongNeighbours, type Line, neighboursAnnouncement, withZhangsan } from './demo_talk'
import { holdTopic } from './demo_topics'
import { befriend } from './friendships'
import { announce, createGroup } from './group_changes'
import { setLike } from './likes'
import { say, type Session } from './messages'
import { activeState, areFriends, type Person, personOf, serviceAccountId } from './people'
import { commentOn, tellAbout } from './post_notices'
import { canSee, posts } from './posts'
import { speak } from './speech'

const minute = 60
const hour = 60 * minute
const secondsBetweenLines = 25

const ago = (tools: Tools, seconds: number): Tools => ({ ...tools, now: tools.now - seconds })
const toGroup = ({ id }: Group): Session => ({ sessionId: id, sessionType: SessionType.Group })

/** The groups, conversations and notifications that somebody finds who has just chosen a name, from the oldest to the newest. */
export async function greet(outer: Tools, user: Person) {
  const hello = '嗨，听得到我说话吗？'
  // Only the first words that are spoken take a while. All else then happens at one go, and is saved with its end: what a
  // kill interrupts is done again, and everybody would be greeted twice.
  await speak(hello, pitchOf(demoIdOf('李小雨')))
  // The account may have been closed since.
  if (user.profile.state !== activeState) return
  // Their phones keep the name with which a friend first comes. Some may have ended the friendship before that.
  for (const person of otherUsers(outer.world, user))
    if (areFriends(outer.world, person.id, user.id)) befriend(outer, person, user)
  const { tools, send } = gatherMessages(outer)
  const found = (name: string, memberCount: number) => {
    const [leader, ...invited] = groupCandidates.slice(0, memberCount - 1)
    return createGroup(ago(tools, 30 * hour), leader!, [user.id, ...invited], name)
  }
  const hikers = found('周末爬山', 3)
  hikers.needConfirmInvitation = 1
  const fillTopic = holdTopic(ago(tools, 29 * hour), toGroup(found('饭搭子', 4)), user.id)
  found('', 5)
  const estate = found('我们小区', 30)
  const bookClub = foundBookClub(ago(tools, 28 * hour), user)

  const thanks = '欢迎来到zelmar！遇到问题，或者有什么想法，都可以在这里告诉我们。'
  await write(ago(tools, 26 * hour), serviceAccountId, toUser(user.id), thanks)
  for (const [at, talk] of amongNeighbours.entries()) {
    const hoursAgo = 2 * (amongNeighbours.length - at)
    const then = ago(tools, hoursAgo * hour)
    if (talk === amongNeighbours.at(-1)) {
      estate.announcement = neighboursAnnouncement
      announce(
        ago(then, hour),
        estate,
        estate.leaderId,
        ChatType.SetChatGroupAnnouncement,
        estate.announcement,
      )
    }
    play(then, user, toGroup(estate), talk)
  }
  play(ago(tools, hour), user, toGroup(hikers), amongHikers)
  inviteToPost(ago(tools, 20 * minute), user)
  await write(ago(tools, 5 * minute), demoIdOf('李小雨'), toUser(user.id), hello, { isSpoken: true })
  play(tools, user, toUser(user.id), withZhangsan)
  send()
  // Who has signed in as one of them may have closed that account.
  await sendRequests(outer, user, bookClub).catch(error => console.error('A request fails:', error))
  await fillTopic()
}

/** Tools that keep their messages back, to push them as one batch, as a server does for a phone that was away. */
function gatherMessages(tools: Tools) {
  const batches = new Map<string, Chat[]>()
  const push: Tools['push'] = (to, type, data) => {
    if (type !== Number(MQTTMessageType.PushChat)) return tools.push(to, type, data)
    for (const id of typeof to === 'string' ? [to] : to)
      batches.set(id, [...(batches.get(id) ?? []), ...(data as { chats: Chat[] }).chats])
  }
  const send = () => {
    for (const [id, chats] of batches)
      if (!isPlayed(tools.world, id)) tools.push(id, MQTTMessageType.PushChat, { chats })
  }
  return { tools: { ...tools, push }, send }
}

/** Has the lines said one after another, the last of them now. */
function play(tools: Tools, user: Person, session: Session, talk: Line[]) {
  for (const [at, [by, says]] of talk.entries()) {
    const then = ago(tools, (talk.length - 1 - at) * secondsBetweenLines)
    const senderId = demoIdOf(by)
    const message =
      typeof says === 'string'
        ? { senderId, chatType: ChatType.Text, ...textFor(user, says) }
        : assetMessage(then, senderId, says)
    say(then, { ...session, ...message })
  }
}

function textFor({ id, profile: { name } }: Person, text: string) {
  if (text.includes(`@${mentionAllName}`))
    return { content: text, atUsers: JSON.stringify({ [mentionAllId]: mentionAllName }) }
  if (!text.includes('@你')) return { content: text }
  return { content: text.replace('@你', () => `@${name}`), atUsers: JSON.stringify({ [id]: name }) }
}

/** 陈晨 mentions the user under a friend's post, and likes it. */
function inviteToPost(tools: Tools, user: Person) {
  const { world } = tools
  const post = [...posts(world).values()].find(({ content }) => content === '周末去划船吗？')
  if (!post || !canSee(world, user.id, post)) return
  const friend = personOf(world, demoIdOf('陈晨'))
  const call = { ...tools, user: friend, token: '', body: new Body({ mediaId: post.id }) }
  commentOn(call, textFor(user, '@你 一起去吧，正好还差一个人。'))
  setLike(tools, friend.id, ObjectType.Media, post.id, true)
  tellAbout(tools, post, friend.id, [user.id], ChatType.MediaLikeNotify)
}
