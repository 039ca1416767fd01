import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { MediaCache } from '../../../cache/posts/media_cache'
import { UserCache } from '../../../cache/people/user_cache'
import { eventBus } from '../../../eventbus/event_bus'
import { PushConnectedEvent, UpdateMediaPermissionEvent } from '../../../eventbus/events'
import { Media } from '../../../model/chat'
import { MediaPermissionType } from '../../../model/enum/enums'
import { SimpleUser } from '../../../model/user'
import { HttpErrorResponse } from '../../../net/network'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { hearMessages } from '../../../testing/messages'
import { startScreen } from '../../../testing/screens'
import { eventsDelivered } from '../../../testing/waiting'
import { pause } from '../../../utils/pause'
import { Audience } from './audience'
import { EditMediaPermissionPageState } from './visibility_states'

const { PublicReadable, FriendsReadable, SelfReadable } = MediaPermissionType
const refusal = new BaseResponse(6000, '不行')

beforeEach(async () => {
  await newPhone()
  await signIn('me')
})
afterEach(() => vi.restoreAllMocks())

test('an audience lists the known people first and fetches the others by fives; a failure loses nobody', async () => {
  await UserCache.insertOrUpdateSimpleUsers([SimpleUser.of({ id: 'c' })])
  const failing = new Set([1, 4])
  const asked = answerRequests({
    '/media/get_media_permission_user_ids': () =>
      failing.has(asked.length) ? refusal : { userIds: 'abcdefgh'.split('') },
    '/media/get_media_permission_users': ({ userIds }: { userIds: string[] }) =>
      failing.has(asked.length) ? refusal : { users: userIds.map(id => SimpleUser.of({ id }).toJson()) },
  })
  const audience = new Audience('post', () => {})
  for (const listed of ['', 'cabdef', 'cabdef', 'cabdefgh']) {
    expect(audience.noMoreData).toBe(false)
    await audience.loadMore()
    expect(audience.users.map(({ id }) => id).join('')).toBe(listed)
  }
  expect(audience.noMoreData).toBe(true)
})

test('only a change is saved, shows at once, and is taken back when it is refused', async () => {
  await MediaCache.insertMedias([
    Media.of({ id: 'post', user: SimpleUser.of({ id: 'me' }), permissionType: SelfReadable }),
  ])
  const cachedKind = async () => (await MediaCache.getMedias())[0]?.permissionType
  const said = hearMessages()
  const replies = [refusal, {}]
  const asked = answerRequests({ '/media/set_media_readable_permission': () => replies.shift() })
  const pop = vi.fn<() => void>()
  const editor = new EditMediaPermissionPageState().start(
    { mediaId: 'post', permissionType: SelfReadable },
    pop,
  )
  await editor.save()
  expect(asked).toEqual([])

  const shown: MediaPermissionType[] = []
  onTestFinished(eventBus.on(UpdateMediaPermissionEvent, event => void shown.push(event.permissionType)))
  editor.selectedType = PublicReadable
  await editor.save()
  expect([said, await cachedKind(), pop.mock.calls.length]).toEqual([['不行'], SelfReadable, 0])
  await expect.poll(() => shown).toEqual([PublicReadable, SelfReadable])
  await editor.save()
  expect([await cachedKind(), pop.mock.calls.length]).toEqual([PublicReadable, 1])
  await expect.poll(() => shown).toEqual([PublicReadable, SelfReadable, PublicReadable])
})

/** A post of the user's own, whose changes arrive while no answer does. */
function outOfReach() {
  const server = { kind: SelfReadable, isReached: false }
  const answer = (data: object) => (server.isReached ? data : HttpErrorResponse.unexpected)
  answerRequests({
    '/media/set_media_readable_permission': ({ permissionType }: { permissionType: MediaPermissionType }) => {
      server.kind = permissionType
      return answer({})
    },
    '/media/get_media': () =>
      answer({ media: { id: 'post', user: { id: 'me' }, permissionType: server.kind } }),
  })
  // What its card shows, and opens the editor with.
  const card = { kind: SelfReadable }
  onTestFinished(eventBus.on(UpdateMediaPermissionEvent, event => void (card.kind = event.permissionType)))
  const choose = async (kind: MediaPermissionType) => {
    const editor = startScreen(new EditMediaPermissionPageState(), {
      mediaId: 'post',
      permissionType: card.kind,
    })
    editor.selectedType = kind
    await editor.save()
    await eventsDelivered()
  }
  return { server, card, choose }
}

test('a post that was made public though no answer came is never left as private: the server is asked, or told', async () => {
  hearMessages()
  const { server, card, choose } = outOfReach()
  await choose(PublicReadable)
  expect([server.kind, card.kind]).toEqual([PublicReadable, SelfReadable])
  // The connection returns, and is gone again at once.
  eventBus.fire(new PushConnectedEvent())
  await eventsDelivered()
  server.isReached = true
  eventBus.fire(new PushConnectedEvent())
  await expect.poll(() => card.kind).toBe(PublicReadable)

  server.isReached = false
  await choose(FriendsReadable)
  expect([server.kind, card.kind]).toEqual([FriendsReadable, PublicReadable])
  // It seems to be so already.
  server.isReached = true
  await choose(PublicReadable)
  expect([server.kind, card.kind]).toEqual([PublicReadable, PublicReadable])
})

test('after two changes that were refused a post is shown as it was before the first', async () => {
  hearMessages()
  const { card, choose } = outOfReach()
  answerRequests({ '/media/set_media_readable_permission': () => pause(100).then(() => refusal) })
  const first = choose(PublicReadable)
  await eventsDelivered()
  expect(card.kind).toBe(PublicReadable)
  await Promise.all([first, choose(FriendsReadable)])
  expect(card.kind).toBe(SelfReadable)
})

test('of a post that turns out to be deleted nothing more is asked, however often the connection returns', async () => {
  hearMessages()
  const asked = answerRequests({ '/media/get_media': new BaseResponse(6146, '动态已删除') })
  const editor = startScreen(new EditMediaPermissionPageState(), {
    mediaId: 'post',
    permissionType: SelfReadable,
  })
  editor.selectedType = PublicReadable
  await editor.save()
  const before = asked.length
  eventBus.fire(new PushConnectedEvent())
  await eventsDelivered()
  expect(asked).toHaveLength(before)
})
