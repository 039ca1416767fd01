import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../../eventbus/event_bus'
import { PushConnectedEvent } from '../../../eventbus/events'
import { account } from '../../../model/account'
import type { JsonMap } from '../../../model/json'
import { User } from '../../../model/user'
import { HttpErrorResponse } from '../../../net/network'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { soon } from '../../../testing/waiting'
import { installMessenger } from '../../../utils/message'
import { pause } from '../../../utils/pause'
import {
  EditBirthdayPageState,
  EditDescriptionPageState,
  EditGenderPageState,
  EditLocationPageState,
  EditNamePageState,
  EditUIDPageState,
} from './field_states'

let said: string[]

/** A server that takes every change; gives the bodies that it was sent. */
function takeChanges() {
  const fields = ['name', 'uid', 'description', 'gender', 'birthday', 'location']
  const answer = (body: JsonMap) => ({ user: { id: 'me', ...body } })
  const asked = answerRequests(
    Object.fromEntries(fields.map(field => [`/user/update_user_${field}`, answer])),
  )
  return () => asked.map(({ body }) => body)
}

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  said = []
  installMessenger({ showSnackBar: text => void said.push(text), showToast() {} })
})
afterEach(() => void vi.restoreAllMocks())

test.each([
  [EditNamePageState, '', [], []],
  [EditNamePageState, ' 小明 ', [{ name: ' 小明 ' }], []],
  [EditDescriptionPageState, '', [{ description: '' }], []],
  [EditUIDPageState, '', [], ['请填写zelmar号']],
  [EditUIDPageState, 'ab-cd', [], ['ID长度应不小于6位数']],
  [EditUIDPageState, 'abcde中', [], ['ID只能由数字、字母、下划线组成']],
  [EditUIDPageState, 'abcdef\n', [], ['ID只能由数字、字母、下划线组成']],
  [EditUIDPageState, 'Ab_123', [{ uid: 'Ab_123' }], []],
])('a text is checked before it is sent, %#', async (Editor, text, bodies, messages) => {
  const sent = takeChanges()
  const editor = new Editor().start({ user: account.loginUser! })
  editor.text = text
  await Promise.all([editor.finish(), bodies.length && editor.finish()])
  expect([sent(), said]).toEqual([bodies, messages])
})

test('a refusal keeps the editor; a success is kept even after it has closed, but not for the next account', async () => {
  const answers: Record<string, unknown> = { '/user/update_user_name': new BaseResponse(6070, '不能用') }
  answerRequests(answers)
  const pop = vi.fn<() => void>()
  const editor = new EditNamePageState().start({ user: account.loginUser! }, pop)
  await editor.finish()
  expect(said).toEqual(['不能用'])

  answers['/user/update_user_name'] = () => (editor.end(), { user: { id: 'me', name: '新名字' } })
  await editor.finish()
  expect([account.loginUser?.name, pop.mock.calls]).toEqual(['新名字', []])

  answers['/user/update_user_name'] = async () => (await signIn('next'), { user: { id: 'me' } })
  await editor.finish()
  expect(account.loginUserId).toBe('next')
})

test.each([
  ['its first request had done it, and only the reply was lost', 'lisi_1', []],
  ['somebody else has that number', 'zhangsan', ['不能用']],
])('a refused user number holds if %s', async (_, uid, messages) => {
  answerRequests({
    '/user/update_user_uid': new BaseResponse(6072, '不能用'),
    '/friend/get_user_profile': { user: { id: 'me', uid } },
  })
  const editor = Object.assign(new EditUIDPageState().start({ user: account.loginUser! }), { text: 'lisi_1' })
  await editor.finish()
  expect([said, account.loginUser?.uid === 'lisi_1']).toEqual([messages, !messages.length])
})

test.each([
  ['whose reply was lost', HttpErrorResponse.unexpected],
  ['about which a server in trouble could tell nothing', new BaseResponse(5000, '服务器开小差了')],
])('a new name %s is the user’s own once that is known', async (_, failure) => {
  const answers: Record<string, unknown> = {
    '/user/update_user_name': failure,
    '/friend/get_user_profile': failure,
  }
  answerRequests(answers)
  const editor = Object.assign(new EditNamePageState().start({ user: account.loginUser! }), {
    text: '新名字',
  })
  await editor.finish()
  expect(account.loginUser?.name).toBe('me')
  answers['/friend/get_user_profile'] = { user: { id: 'me', name: '新名字' } }
  eventBus.fire(new PushConnectedEvent())
  await soon(() => expect(account.loginUser?.name).toBe('新名字'))
})

test('a change shows at once, a late reply to the one before it takes nothing back, but a refusal does', async () => {
  let answerName = (_reply: unknown) => {}
  answerRequests({
    '/user/update_user_name': () => new Promise(answer => (answerName = answer)),
    '/user/update_user_description': () => pause(50).then(() => new BaseResponse(6070, '不能用')),
  })
  const [name, description] = [new EditNamePageState(), new EditDescriptionPageState()]
  name.start({ user: account.loginUser! }).text = '新名字'
  const renamed = name.finish()
  name.end()
  description.start({ user: account.loginUser! }).text = '新简介'
  const described = description.finish()
  const edited = { name: '新名字', description: '新简介' }
  expect(account.loginUser).toMatchObject(edited)

  await pause(0)
  answerName({ user: { id: 'me', name: '新名字', description: '旧简介' } })
  await renamed
  expect(account.loginUser).toMatchObject(edited)
  await described
  expect(account.loginUser).toMatchObject({ name: '新名字', description: '旧简介' })
})

test('no gender is sent until one is chosen', async () => {
  const sent = takeChanges()
  const editor = new EditGenderPageState().start({ user: new User() })
  await editor.finish()
  editor.gender = 3
  await editor.finish()
  expect(sent()).toEqual([{ gender: 3 }])
})

test.each([
  [{ year: 1990, month: 2 }, '1990.2.28'],
  [{ year: 1992, month: 2 }, '1992.2.29'],
  [{ year: 1970, month: 1, day: 1 }, '1970.1.1'],
  [{ year: 1950 }, '1950.3.31'],
])('a birthday of 31 March 1990, turned to %o, reads %s', async (change, text) => {
  takeChanges()
  const user = User.of({ birthday: new Date(1990, 2, 31).getTime() / 1000 })
  const editor = new EditBirthdayPageState().start({ user })
  editor.select(change)
  await editor.finish()
  expect(account.loginUser?.birthdayText).toBe(text)
  expect(new EditBirthdayPageState().start({ user: account.loginUser! }).date).toEqual(editor.date)
})

test('the day stays while the wheels pass a shorter month', () => {
  const editor = new EditBirthdayPageState().start({
    user: User.of({ birthday: Date.UTC(1990, 0, 31) / 1000 }),
  })
  const days = [2, 3].map(month => (editor.select({ month }), editor.date.day))
  expect(days).toEqual([28, 31])
})

test.each(['Asia/Shanghai', 'America/Los_Angeles', 'Asia/Tokyo', 'UTC'])(
  'a birthday chosen in %s is the same day wherever it is read',
  async zone => {
    onTestFinished(() => void vi.unstubAllEnvs())
    const sent = takeChanges()
    const dates = [
      { year: 1990, month: 7, day: 1 },
      { year: 1970, month: 1, day: 1 },
    ]
    for (const date of dates) {
      vi.stubEnv('TZ', zone)
      const editor = new EditBirthdayPageState().start({ user: new User() })
      editor.select(date)
      await editor.finish()
      const user = User.of(sent().at(-1)!)
      for (const elsewhere of ['Asia/Shanghai', 'Asia/Bangkok', 'Europe/London', 'America/New_York']) {
        vi.stubEnv('TZ', elsewhere)
        expect(new EditBirthdayPageState().start({ user }).date).toEqual(date)
        expect(user.birthdayText).toBe(Object.values(date).join('.'))
      }
    }
  },
)

test.each([
  ['', '', '北京市', ''],
  ['浙江省', '杭州市', '浙江省', '杭州市'],
  ['浙江省', '朝阳区', '浙江省', ''],
  ['火星', '朝阳区', '北京市', ''],
])('the stored place "%s %s" selects "%s %s"', async (storedArea, storedDistrict, area, district) => {
  const sent = takeChanges()
  const editor = new EditLocationPageState().start({
    user: User.of({ area: storedArea, district: storedDistrict }),
  })
  await expect.poll(() => editor.table.size).toBe(34)
  await editor.finish()
  editor.selectDistrict('不限')
  await editor.finish()
  expect(sent()).toEqual([
    { area, district },
    { area, district: '' },
  ])
})
