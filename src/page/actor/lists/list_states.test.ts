import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../../eventbus/event_bus'
import { AIActorChangeEvent, PushConnectedEvent } from '../../../eventbus/events'
import type { PageState } from '../../../navigation/page_state'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { delivered } from '../../../testing/delivery'
import { hearMessages } from '../../../testing/messages'
import { AIActorListPageState, UserAIActorListPageState } from './list_states'

let answers: Record<string, unknown>

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  hearMessages()
  answers = {}
  answerRequests(answers)
})
afterEach(() => void vi.restoreAllMocks())

async function open<Screen extends PageState>(screen: Screen): Promise<Screen> {
  screen.start(undefined)
  onTestFinished(() => screen.end())
  await delivered()
  return screen
}

test('a directory that was opened without a connection is whole once there is one', async () => {
  const offline = new BaseResponse(1000, '')
  answers['/actor/get_actor_tags'] = answers['/actor/get_user_actors'] = offline
  answers['/actor/get_actors_recommend'] = offline
  const directory = await open(new AIActorListPageState())
  Object.assign(answers, {
    '/actor/get_actor_tags': { tags: ['推荐', '治愈'] },
    '/actor/get_user_actors': { actors: [{ id: 'mine' }] },
    '/actor/get_actors_recommend': { actors: [{ id: 'other' }] },
  })
  eventBus.fire(new PushConnectedEvent())
  await delivered()
  expect([directory.tags, directory.userActors.map(({ id }) => id)]).toEqual([['推荐', '治愈'], ['mine']])
})

test('a changed actor is seen in the list of the user’s own', async () => {
  answers['/actor/get_user_actors'] = { actors: [{ id: '1', name: '橘猫' }] }
  const { actors } = await open(new UserAIActorListPageState())
  answers['/actor/get_user_actors'] = { actors: [{ id: '2' }, { id: '1', name: '橘猫大王' }] }
  eventBus.fire(new AIActorChangeEvent())
  await delivered()
  expect(actors.items.map(({ name }) => name)).toEqual(['', '橘猫大王'])
})
