import { expect, test } from 'vitest'
import { User } from '../../model/user'
import { appNavigator } from '../../navigation/navigator'
import { page, PageState } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import type { RouteName } from '../../navigation/route_types'
import { newPhone } from '../../testing/account'
import { delivered } from '../../testing/delivery'
import { toChatPage } from './open_chat'

test.each<[RouteName[], string]>([
  [['/home', '/chat', '/user_profile'], '/home /chat'],
  [['/home', '/addMedia', '/chat', '/user_profile'], '/home /addMedia /chat'],
])('from %j a profile leads to its conversation: %s', async (names, expected) => {
  await newPhone()
  class Screen extends PageState {}
  const entry = { kind: routeKinds.standard, load: async () => page(Screen, () => null) }
  appNavigator.install(Object.fromEntries(names.map(name => [name, entry])), '/home')
  for (const name of names) {
    void appNavigator.push(name as '/setting')
    await delivered()
  }
  toChatPage(User.of({ id: 'li' }))
  await delivered()
  expect(appNavigator.open.map(({ name }) => name).join(' ')).toBe(expected)
  appNavigator.routes = []
})
