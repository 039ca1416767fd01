import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { delivered } from '../../../testing/delivery'
import { hearMessages } from '../../../testing/messages'
import { AIActorListPageState } from './list_states'

afterEach(() => void vi.restoreAllMocks())

test('a directory that was opened without a connection is whole once its actors have come', async () => {
  await newPhone()
  await signIn('me')
  hearMessages()
  const answers: Record<string, unknown> = {}
  const offline = new BaseResponse(1000, '')
  answers['/actor/get_actor_tags'] = answers['/actor/get_user_actors'] = offline
  answers['/actor/get_actors_recommend'] = offline
  answerRequests(answers)
  const directory = new AIActorListPageState().start(undefined)
  onTestFinished(() => directory.end())
  await delivered()
  Object.assign(answers, {
    '/actor/get_actor_tags': { tags: ['推荐', '治愈'] },
    '/actor/get_user_actors': { actors: [{ id: 'mine' }] },
    '/actor/get_actors_recommend': { actors: [{ id: 'other' }] },
  })
  await directory.actors.loadMore()
  await delivered()
  expect([directory.tags, directory.userActors.map(({ id }) => id)]).toEqual([['推荐', '治愈'], ['mine']])
})
