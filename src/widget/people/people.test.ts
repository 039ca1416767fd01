import { beforeEach, expect, test, vi } from 'vitest'
import { UserCache } from '../../cache/people/user_cache'
import { User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import { BaseResponse } from '../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../testing/account'
import { hearMessages } from '../../testing/messages'
import { addFriend } from './add_friend'
import { LetterRows, pageHeights } from './letter_rows'
import { MentionPickerState } from './people_picker_state'
import { PeopleSearch } from './people_search'
import { friendSource } from './people_sources'

const named = (...names: string[]) => names.map(name => User.of({ id: name, name, userType: 1 }))
const texts = ({ rows }: LetterRows) => rows.map(({ data }) => (data instanceof User ? data.name : data))

class Picker extends MentionPickerState {
  source = () => friendSource
}

let phone: Awaited<ReturnType<typeof newPhone>>
let said: string[]

beforeEach(async () => {
  vi.restoreAllMocks()
  phone = await newPhone()
  await signIn('me')
  said = hearMessages()
})

test('people stand under their initials, by code units, with "#" last', () => {
  const people = new LetterRows(named('7号', '赵敏', '阿花', 'amy', '张三', 'Ann', '🐟'))
  expect(texts(people).join(' ')).toBe('A Ann amy 阿花 Z 张三 赵敏 # 7号 🐟')
  expect(['A', 'Z', '#', 'B'].map(letter => people.offsetOf(letter, pageHeights))).toEqual([
    0,
    220,
    380,
    undefined,
  ])
  expect([-1, 0, 220, 221, 540, 541].map(offset => people.letterAt(offset, pageHeights))).toEqual([
    '',
    'A',
    'A',
    'Z',
    '#',
    '',
  ])
})

test('a search ends on the present text, and skips those typed meanwhile', async () => {
  const asked: string[] = []
  const search = new PeopleSearch(
    async key => (asked.push(key), named(key)),
    () => {},
  )
  await Promise.all(['张', '张三', '张三丰'].map(text => search.type(text)))
  expect(asked).toEqual(['张', '张三丰'])
  expect(search.results).toEqual(named('张三丰'))

  await Promise.all([search.type('李'), search.type('')])
  expect(search.results).toBeUndefined()
})

test('a picker waits for the first download however it ends, and a failed one is repeated with the connection', async () => {
  let answer!: (reply: unknown) => void
  answerRequests({ '/friend/get_friends': () => new Promise(resolve => (answer = resolve)) })
  void UserCache.syncFriends()
  const picker = new Picker().start()
  await UserCache.getFriends()
  expect(picker).toMatchObject({ isWaiting: true, isLoaded: false })

  answer(new BaseResponse(1000, '似乎与网络断开了'))
  await expect.poll(() => picker.isWaiting).toBe(false)
  // Nobody knows yet that there are no friends.
  expect([picker.people.rows, picker.isLoaded]).toEqual([[], false])

  phone.setOnline(false)
  phone.setOnline(true)
  await expect.poll(() => UserCache.isSyncingFriends).toBe(true)
  answer({ users: [...named('张三'), { id: 'service', name: '意见反馈', userType: 2 }] })
  await expect.poll(() => texts(picker.people)).toEqual(['Z', '张三'])
  picker.end()
})

test('a mention is one tap, or several people in the order of the taps', () => {
  const [a, b] = named('a', 'b') as [User, User]
  const pop = vi.fn<(users?: User[]) => void>()
  const picker = new Picker().start(undefined, pop)
  picker.tap(b)
  picker.advance()
  for (const user of [a, b, a, a]) picker.tap(user)
  picker.advance()
  expect(pop.mock.calls).toEqual([[[b]], [[b, a]]])
  picker.end()
})

test.each([
  [{ isNeedVerify: false }, ['你添加孙悦为好友了'], []],
  [{ isNeedVerify: true }, [], ['/addFriendRequest']],
  [new BaseResponse(6001, '对方已将你拉黑'), ['对方已将你拉黑'], []],
])('adding a friend, answered %o', async (answer, messages, opened) => {
  answerRequests({ '/friend/add_friend': answer })
  const push = vi.spyOn(appNavigator, 'push').mockResolvedValue(undefined)
  await addFriend(named('孙悦')[0]!)
  expect(said).toEqual(messages)
  expect(push.mock.calls.map(([name]) => name)).toEqual(opened)
})
