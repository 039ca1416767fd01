import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ChatCache } from '../../../cache/conversations/chat_cache'
import { ChatGroupCache } from '../../../cache/groups/chat_group_cache'
import { changeGroup, endMembership } from '../../../cache/groups/chat_group_check'
import { DatabaseManager } from '../../../cache/database_manager'
import { SessionCache } from '../../../cache/conversations/session_cache'
import { eventBus } from '../../../eventbus/event_bus'
import {
  ChatEvent,
  ChatPlayerLeftEvent,
  NewPushChatEvent,
  NewWithdrawChatEvent,
} from '../../../eventbus/events'
import '../../../manager/messages/voice_marks'
import type { Chat } from '../../../model/chat'
import { ChatDataState } from '../../../model/chat_data'
import { ChatGroup } from '../../../model/chat_group'
import { ChatType } from '../../../model/enum/chat_type'
import { Session } from '../../../model/session'
import { SimpleUser } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { answerRequests, signIn } from '../../../testing/account'
import { fromLi, storedChats, storeNumbered, toLi, withLi } from '../../../testing/conversation'
import { ListeningPhone, pass } from '../../../testing/listening_phone'
import { ChatPlayerPageState } from './chat_player_page_state'

const topicCheck = '/topic/check_session_topic_mode'

let phone: ListeningPhone
let screen: ChatPlayerPageState
let answers: Record<string, unknown>

beforeEach(async () => {
  await DatabaseManager.clean()
  phone = await ListeningPhone.start()
  await phone.putDatabaseAside('dbme.db')
  await signIn('me')
  answers = { [topicCheck]: { is_on_topic_mode: false } }
  answerRequests(answers)
})
afterEach(() => {
  screen.end()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

async function open(chatId: string, session = withLi()) {
  const chatData = await ChatCache.queryChatDataByChatId('li', chatId)
  screen = new ChatPlayerPageState().start({ session, chatData })
  await pass(300)
}

async function push(chat: Chat) {
  await SessionCache.inertPushChats([chat])
  eventBus.fire(new NewPushChatEvent())
}

async function recall(...chatIds: string[]) {
  await ChatCache.withdrawChats(chatIds)
  eventBus.fire(new NewWithdrawChatEvent(chatIds))
  await pass(0)
}

async function hearNext() {
  await phone.end()
  await pass(300)
}

/** Without the senders' names. */
const heard = () => phone.heard.map(sound => sound.replace(/^.*(发送|撤回)了/, '$1'))

test('it starts inside a group, marks only what it reaches as read, and goes on with what arrives, however that is dated', async () => {
  await storeNumbered(3, { unread: 3 })
  await open('1')
  await phone.playToEnd()
  expect(screen.unreadCount).toBe(1)
  expect([screen.canSkip(-1), screen.canSkip(1)]).toEqual([true, false])
  await push(fromLi('late', { createdAt: 5 }))
  await phone.playToEnd()
  expect(heard()).toEqual(['发送两段文字', '1', '2', '发送1段文字', 'late'])
})

test.each([1, -1] as const)(
  'skipping by %d passes every group of many pages once, though all are of one second',
  async step => {
    const count = 130
    await storeNumbered(count, {
      fields: number => ({ chatType: number % 2 ? ChatType.System : ChatType.Text }),
    })
    const ids = Array.from({ length: count }, (_, number) => String(step > 0 ? number : count - 1 - number))
    await open(ids[0]!)
    const passed = [screen.firstRow.chat.id]
    while (screen.canSkip(step) && passed.length <= count) {
      screen.player.skip(step)
      await pass(300)
      passed.push(screen.firstRow.chat.id)
    }
    expect(passed).toEqual(ids)
  },
)

test.each([
  ['0', ['2', '3']],
  ['1', ['撤回1条消息', '发送两段文字', '2', '3']],
  ['2', ['撤回1条消息', '发送1段文字', '3']],
])('when message %s is recalled while 1 is spoken, there follow %j', async (id, rest) => {
  await storeNumbered(4)
  await open('0')
  await hearNext()
  await hearNext()
  await recall(id)
  await phone.playToEnd()
  expect(heard()).toEqual(['发送4段文字', '0', '1', ...rest])
})

test('a message that was loaded while it was being sent is played once', async () => {
  await ChatCache.insertChat('li', toLi('temporary', { content: '你好' }))
  await open('temporary')
  await hearNext()
  await ChatCache.updateChat(
    'li',
    ChatDataState.Sent,
    toLi('sent', { content: '你好', createdAt: 1002 }),
    'temporary',
  )
  eventBus.fire(new ChatEvent('temporary', await ChatCache.queryChatDataByChatId('li', 'sent')))
  eventBus.fire(new NewPushChatEvent())
  await phone.playToEnd()
  expect(heard()).toEqual(['发送1段文字', '你好'])
  expect(screen.firstRow.chat.id).toBe('sent')
})

test('a voice counts as played once it sounds, and who leaves the player is told how far it has come', async () => {
  const left: unknown[] = []
  onTestFinished(eventBus.on(ChatPlayerLeftEvent, ({ next }) => left.push(next?.chat?.id)))
  const audio = (name: string) => ({ chatType: ChatType.Audio, audio: phone.voice(name).toJson() })
  await storeNumbered(4, { fields: number => (number < 3 ? audio(`voice ${number}`) : {}) })
  phone.files.contents.delete('/support/voice 1')
  const leave = async (ends: number) => {
    await open('0')
    for (let end = 0; end < ends; end++) await hearNext()
    screen.end()
    await pass(0)
  }
  for (const ends of [0, 1, 2, 3, 4]) await leave(ends)
  // The second voice is missing.
  expect(left).toEqual(['0', '1', '3', undefined, undefined])
  const stored = await storedChats('li')
  expect(stored.map(({ isPlayed }) => isPlayed)).toEqual([true, false, true, false])
})

test('closed while it opens, it neither speaks nor marks read nor opens the running topic', async () => {
  answers[topicCheck] = { is_on_topic_mode: true, topic: { id: 'topic' } }
  const opened = vi.spyOn(appNavigator, 'push').mockResolvedValue(undefined)
  await storeNumbered(1, { unread: 1 })
  const chatData = await ChatCache.queryChatDataByChatId('li', '0')
  screen = new ChatPlayerPageState().start({ session: withLi(), chatData })
  await pass(100)
  screen.end()
  await pass(1000)
  expect([phone.heard, await ChatCache.getUnreadChatsCount('li'), opened.mock.calls]).toEqual([[], 1, []])
})

test('a topic check that answers while it slides away opens nothing', async () => {
  let answer = () => {}
  answers[topicCheck] = () =>
    new Promise(resolve => (answer = () => resolve({ is_on_topic_mode: true, topic: { id: 'topic' } })))
  const opened = vi.spyOn(appNavigator, 'push').mockResolvedValue(undefined)
  await storeNumbered(1)
  await open('0')
  screen.player.close()
  answer()
  await pass(100)
  expect([screen.topicMode.isOn, opened.mock.calls]).toEqual([true, []])
})

test.each(['getArrivals', 'getChatDataInRange'] as const)(
  'when %s fails at the start, it plays the chosen message and goes on from there',
  async read => {
    await storeNumbered(60)
    vi.spyOn(ChatCache, read).mockRejectedValueOnce(new Error('The disk is busy'))
    await open('58')
    await phone.playToEnd()
    expect(heard()).toEqual(['发送1段文字', '58', '发送1段文字', '59'])
  },
)

test('answers are offered as in the conversation: not to a service account, nor to a group once the user is out of it', async () => {
  await storeNumbered(1)
  const service = SimpleUser.of({ id: 'service', userType: 2 })
  await open('0', Session.fromFriend(service))
  expect(screen.takesAnswers).toBe(false)
  screen.end()

  const group = ChatGroup.of({ id: 'g', state: 1, memberIds: ['li', 'me'] })
  await ChatGroupCache.insertOrUpdate(group)
  await open('0', Session.fromChatGroup(group))
  expect(screen.takesAnswers).toBe(true)
  await changeGroup(group, { apply: endMembership })
  await pass(0)
  expect(screen.takesAnswers).toBe(false)
})
