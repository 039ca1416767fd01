import { expect, test } from 'vitest'
import { eventBus } from '../../../eventbus/event_bus'
import { EditAIStandInEvent } from '../../../eventbus/events'
import { changeStandIn } from '../../../manager/account/stand_in_changes'
import { AIStandInSetting } from '../../../model/ai_stand_in'
import { User } from '../../../model/user'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { startScreen } from '../../../testing/screens'
import { LastSections } from '../../../manager/account/last_sections'
import { pause } from '../../../utils/pause'
import { UserCenterPageState } from './user_center_page_state'

const settings = AIStandInSetting.of({ id: 'mine', name: '小我' })

test.each<[string, Partial<LastSections>]>([
  ['a stand-in', { hasStandIn: true, settings }],
  ['a stand-in of which an earlier version has kept only the settings', { settings }],
  ['that there is none', { hasStandIn: false }],
])('the card shows at once %s, as it was known last, but not to whoever signs in next', async (_, known) => {
  await newPhone()
  await signIn('me')
  answerRequests({})
  LastSections.keep(LastSections.of(known))
  const open = () => {
    const { hasStandIn, standIn, isPlaced } = startScreen(new UserCenterPageState(), { user: new User() })
    return { hasStandIn, name: standIn?.name, isPlaced }
  }
  expect(open()).toEqual({
    hasStandIn: known.settings !== undefined,
    name: known.settings?.name,
    isPlaced: true,
  })
  await signIn('you')
  expect(open()).toEqual({ hasStandIn: undefined, name: undefined, isPlaced: false })
})

test('the card shows a stand-in that was finished while another tab is shown, and then what is being changed of it', async () => {
  await newPhone()
  await signIn('me')
  answerRequests({
    '/stand_in/is_set_setting': false,
    '/stand_in/get_setting': { settings: { id: 'mine', name: '小我' } },
  })
  const isShown = () => false
  const tab = new UserCenterPageState().start({ user: User.of({ id: 'me' }) }, undefined, isShown)
  await expect.poll(() => tab.hasStandIn).toBe(false)
  eventBus.fire(new EditAIStandInEvent())
  await expect.poll(() => tab.standIn?.name).toBe('小我')

  const refused = changeStandIn('mine', { name: '小安' }, async () => ({ code: 1 }))
  expect(tab.standIn!.name).toBe('小安')
  await refused
  expect(tab.standIn!.name).toBe('小我')
  tab.end()
})

test('a name that the server makes after one that the user has given is shown, though nobody has told of it', async () => {
  await newPhone()
  await signIn('me')
  let name = '小我'
  answerRequests({
    '/stand_in/is_set_setting': true,
    '/stand_in/get_setting': () => ({ settings: { id: 'mine', name } }),
  })
  const tab = startScreen(new UserCenterPageState(), { user: User.of({ id: 'me' }) })
  await expect.poll(() => tab.standIn?.name).toBe('小我')
  name = '小安'
  await changeStandIn('mine', { name }, async () => ({ settings: AIStandInSetting.of({ id: 'mine', name }) }))
  await pause(50)
  name = '小王'
  tab.didPopNext()
  await expect.poll(() => tab.standIn?.name).toBe('小王')
})
