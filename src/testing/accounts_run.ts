import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Push } from '../../sandbox/broker'
import { groups } from '../../sandbox/chat_groups'
import { personOf } from '../../sandbox/people'
import '../../sandbox/routes'
import { Sandbox } from '../../sandbox/sandbox'
import { World } from '../../sandbox/world'
import { ChatGroupCache } from '../cache/groups/chat_group_cache'
import { getDb } from '../cache/database/open_database'
import { SessionCache } from '../cache/conversations/session_cache'
import { UserCache } from '../cache/people/user_cache'
import { installPhone } from '../channel/phone'
import { account } from '../model/account'
import type { Chat } from '../model/chat'
import { ChatDataState } from '../model/chat_data'
import type { ChatGroup } from '../model/chat_group'
import { ChatType } from '../model/enum/chat_type'
import { SessionType } from '../model/enum/enums'
import type { JsonMap } from '../model/json'
import { MQTTMessageType, SessionChat } from '../model/push_message'
import { Session } from '../model/session'
import { SimpleUser } from '../model/user'
import { textDelivery } from '../manager/messages/deliveries'
import { newMessage, sendMessage } from '../manager/messages/sending'
import { signOut } from '../manager/account/sign_in'
import { pause } from '../utils/pause'
import { storedChats } from './conversation'
import { SlowPhone, UnreliableNetwork } from './network'
import { synchronise } from '../manager/account/synchronise'
import { signInByCode } from './sign_in'

/** Two who use one phone by turns, and their friends. */
const users = ['zhangsan', 'lixiaoyu']
const friends = ['wangdapeng', 'chenchen']
/** Comes and goes in their groups. */
const guest = 'linxia'

const ignore = () => {}
const times = <T>(count: number, item: T) => Array.from({ length: count }, () => item)

interface Pushed {
  id: string
  isOwn: boolean
  sessionId: string
}

/** What a phone holds of an account, or should hold. */
interface Holding {
  /** Pushes that haven't been acknowledged. */
  waiting: number
  /** Texts that the account must not know. */
  foreign: string[]
  friends: string[]
  remarks: Map<string, string>
  /** Members and nicknames by group. */
  groups: Record<string, unknown>
  /** By conversation. */
  messages: Record<string, { ids: string[]; unread: number }>
  unread: number
}

/**
 * For tests: what may happen to the app in an hour on a bad network, with a real sandbox behind it. All that is
 * random follows from the seed.
 */
export class AccountsRun {
  readonly #dice = new World()
  readonly #world = new World()
  readonly #sandbox: Sandbox
  readonly #network: UnreliableNetwork
  readonly #phone: SlowPhone
  readonly #pushed = new Map<string, Pushed[]>()
  /** Texts that occur once, with the users who may know them. */
  readonly #secrets = new Map<string, string[]>()
  #groupIds: string[] = []
  #user = users[0]!
  #lastMessage: { sender: string; text: string; withdrawal: JsonMap } | undefined

  private constructor(folder: string) {
    const random = () => this.#dice.random()
    this.#sandbox = new Sandbox(this.#world, folder)
    this.#network = new UnreliableNetwork(this.#sandbox, random)
    this.#phone = new SlowPhone(random)
  }

  /** `compare` hears for each user what the phone holds in the end, and what it should. */
  static async perform(
    seed: number,
    compare: (user: string, found: Holding, expected: Holding) => void,
  ): Promise<void> {
    const folder = mkdtempSync(join(tmpdir(), 'accounts-'))
    const run = new AccountsRun(folder)
    try {
      await run.#prepare(seed)
      for (let step = 0; step < 60; step++) {
        await run.#pick(run.#steps)()
        await pause(run.#dice.random() ** 3 * 3000)
      }
      run.#network.trouble = 0
      run.#phone.setOnline(true)
      for (const user of users) {
        await signOut()
        await run.#signIn(user)
        await pause(20_000)
        await synchronise()
        compare(user, await run.#found(user), run.#expected(user))
      }
    } finally {
      // What is still under way must not reach the next run.
      await signOut()
      await pause(60_000)
      rmSync(folder, { recursive: true })
    }
  }

  #pick = <T>(items: readonly T[]) => this.#dice.pick(items)

  readonly #steps: (() => unknown)[] = [
    () => this.#changeUser(),
    () => void synchronise().catch(ignore),
    () => void SessionCache.getSessions().catch(ignore),
    () => this.#phone.setOnline(!this.#phone.isOnline),
    () => this.#sandbox.broker.drop(idOf(this.#pick(users))),
    ...times(4, () => this.#writeToUser()),
    ...times(3, () => this.#writeToGroup()),
    ...times(3, () => this.#send()),
    () => this.#recall(),
    () => this.#changeFriendship(),
    () => this.#changeGroup(),
    () => this.#changeSettings(),
  ]

  async #prepare(seed: number) {
    this.#dice.seed(seed)
    await this.#sandbox.reset(seed)
    const { broker } = this.#sandbox
    const publish = broker.publish.bind(broker)
    broker.publish = (to, push) => {
      this.#record(to, push)
      publish(to, push)
    }
    // From now on somebody uses these accounts, and nobody answers by himself.
    for (const name of [...users, ...friends, guest])
      await this.#as('', '/login/email_login', { email: emailOf(name), verifyCode: '123456' })
    this.#network.install()
    installPhone(this.#phone)
    for (const members of [[users[0]!], [users[1]!], users]) {
      const memberIds = [...members, friends[1]!].map(idOf)
      const { chatGroup } = await this.#as(friends[0]!, '/chat_group/add', { memberIds })
      this.#groupIds.push((chatGroup as ChatGroup).id)
    }
    this.#network.trouble = this.#dice.random() * 0.4
  }

  #record(to: string, { type, data }: Push) {
    if (type !== Number(MQTTMessageType.PushChat)) return
    const pushed = SessionChat.fromJson(data).chats.filter(({ chatType }) => chatType !== ChatType.Withdraw)
    const all = this.#pushed.get(to) ?? []
    this.#pushed.set(to, all)
    for (const { id, sender, sessionId, sessionType } of pushed) {
      const isOwn = sender!.id === to
      const isToUser = sessionType === Number(SessionType.User) && !isOwn
      all.push({ id, isOwn, sessionId: isToUser ? sender!.id : sessionId })
    }
  }

  #as = (name: string, path: string, body: JsonMap) =>
    this.#sandbox.tools().as(name && idOf(name), path, body) as Promise<JsonMap>

  #secret(...knownTo: string[]): string {
    const text = `secret ${this.#secrets.size}.`
    this.#secrets.set(text, knownTo)
    return text
  }

  async #changeUser() {
    if (account.loginUser) await signOut()
    await pause(this.#dice.random() * 1000)
    await this.#signIn(this.#pick(users))
  }

  async #signIn(name: string) {
    this.#user = name
    while (!account.loginUser) {
      this.#phone.setOnline(true)
      await signInByCode(emailOf(name)).catch(ignore)
    }
    if (this.#dice.random() < 0.7) void synchronise().catch(ignore)
  }

  async #write(sender: string, sessionId: string, sessionType: SessionType, text: string) {
    const { requestId } = await this.#as(sender, '/user/get_publish_permission', { ossPutTypes: [] })
    const message = { sessionId, sessionType, text, requestId }
    const { chat } = await this.#as(sender, '/chat/add_text_chat', message)
    this.#lastMessage = { sender, text, withdrawal: { sessionId, sessionType, chatId: (chat as Chat).id } }
  }

  #writeToUser() {
    const user = this.#pick(users)
    return this.#write(this.#pick(friends), idOf(user), SessionType.User, this.#secret(user))
  }

  #writeToGroup() {
    const groupId = this.#pick(this.#groupIds)
    const members = users.filter(user => groups(this.#world).get(groupId)!.memberIds.includes(idOf(user)))
    return this.#write(this.#pick(friends), groupId, SessionType.Group, this.#secret(...members))
  }

  async #recall() {
    if (!this.#lastMessage) return
    const { sender, text, withdrawal } = this.#lastMessage
    await this.#as(sender, '/chat/withdraw_chat', withdrawal)
    this.#secrets.set(text, [])
  }

  async #changeFriendship() {
    const [user, friendId] = [this.#pick(users), idOf(this.#pick(friends))]
    const isFriend = personOf(this.#world, idOf(user)).friendIds.includes(friendId)
    if (isFriend) await this.#as(user, '/friend/delete_friend', { deleteUserID: friendId })
    else await this.#as(user, '/friend/add_friend', { friendId })
  }

  async #changeGroup() {
    const chatGroupId = this.#pick(this.#groupIds)
    const memberIds = [idOf(guest)]
    const isMember = groups(this.#world).get(chatGroupId)!.memberIds.includes(memberIds[0]!)
    const change = isMember ? 'remove_members' : 'add_members'
    await this.#as(friends[0]!, `/chat_group/${change}`, { chatGroupId, memberIds })
    const nickname = `nickname ${this.#dice.random()}`
    await this.#as(friends[0]!, '/chat_group/set_nickname', { chatGroupId, nickname })
  }

  /** As if on another phone. */
  async #changeSettings() {
    const [user, friendId] = [this.#pick(users), idOf(this.#pick(friends))]
    await this.#as(user, '/friend/remark_friend', { friendId, remark: this.#secret(user) })
    await this.#as(user, '/chat_setting/set_do_not_disturb', { sessionId: friendId, doNotDisturb: 1 })
  }

  /** With the app. Now and then the same text as before. */
  #send() {
    if (!account.loginUser) return
    const session = Session.fromFriend(SimpleUser.of({ id: idOf(this.#pick(friends)) }))
    const content = this.#dice.random() < 0.3 ? `again by ${this.#user}` : this.#secret(this.#user)
    void sendMessage(newMessage(session, ChatType.Text, { content }), textDelivery).catch(ignore)
  }

  async #found(user: string): Promise<Holding> {
    const { waiting } = this.#world.table('pushSessions').get(`client_${idOf(user)}`) as {
      waiting: unknown[]
    }
    const everything = await dump()
    const foreign = [...this.#secrets].filter(
      ([text, knownTo]) => !knownTo.includes(user) && everything.includes(text),
    )
    const known = await UserCache.getFriends({ isIgnoreLoginUser: true })
    const found: Holding = {
      waiting: waiting.length,
      foreign: foreign.map(([text]) => text),
      friends: known.map(({ id }) => id).sort(),
      remarks: account.userRemarks,
      groups: {},
      messages: {},
      unread: await SessionCache.unreadSessionsMessageCount(),
    }
    for (const { sessionId, sessionType, unreadMsgNum } of await SessionCache.getSessions()) {
      const chats = await storedChats(sessionId)
      const sent = chats.filter(({ state }) => state === ChatDataState.Sent)
      const ids = sent.map(({ chat }) => chat.id).sort()
      if (ids.length) found.messages[sessionId] = { ids, unread: unreadMsgNum }
      const group = sessionType === Number(SessionType.Group) && (await ChatGroupCache.queryById(sessionId))
      if (group) found.groups[sessionId] = summaryOf(group)
    }
    return found
  }

  #expected(user: string): Holding {
    const { friendIds, remarks } = personOf(this.#world, idOf(user))
    const messages: Holding['messages'] = {}
    let unread = 0
    for (const { id, isOwn, sessionId } of this.#pushed.get(idOf(user)) ?? []) {
      const conversation = (messages[sessionId] ??= { ids: [], unread: 0 })
      conversation.ids.push(id)
      conversation.ids.sort()
      if (isOwn) continue
      conversation.unread++
      if (!account.doNotDisturbIds.includes(sessionId)) unread++
    }
    // The demo people's own groups are silent, and so no conversation.
    const own = this.#groupIds
      .map(id => groups(this.#world).get(id)!)
      .filter(({ memberIds }) => memberIds.includes(idOf(user)))
    return {
      waiting: 0,
      foreign: [],
      friends: [...friendIds].sort(),
      remarks,
      groups: Object.fromEntries(own.map(group => [group.id, summaryOf(group)])),
      messages,
      unread,
    }
  }
}

const emailOf = (name: string) => `${name}@example.com`
/** As the sandbox gives them to its demo people. */
const idOf = (name: string) => `demo${name}`.padEnd(16, '0')
const summaryOf = ({ memberIds, nicknames }: Pick<ChatGroup, 'memberIds' | 'nicknames'>) => ({
  memberIds: [...memberIds].sort(),
  nicknames,
})

/** All that the open database holds. */
async function dump(): Promise<string> {
  const tables = await getDb().rawQuery("SELECT name FROM sqlite_master WHERE type = 'table'")
  const rows = await Promise.all(tables.map(({ name }) => getDb().rawQuery(`SELECT * FROM "${name}"`)))
  return JSON.stringify(rows)
}
