import { route, type Call } from '../api'
import { table } from '../world'

/** User id to the conversations that have the setting. */
const setting = (name: string, getPath: string, setPath: string, key: string) => {
  const sessionIds = table<string[]>(name)
  route(getPath, ({ world, user }) => ({ sessionIds: sessionIds(world).get(user.id) ?? [] }))
  route(setPath, ({ world, user, body }: Call) => {
    const id = body.text('sessionId')
    const others = (sessionIds(world).get(user.id) ?? []).filter(known => known !== id)
    sessionIds(world).set(user.id, body.flag(key) ? [...others, id] : others)
  })
}

setting('topSessions', '/chat_setting/get_top', '/chat_setting/set_top', 'top')
setting(
  'mutedSessions',
  '/chat_setting/get_do_not_disturb',
  '/chat_setting/set_do_not_disturb',
  'doNotDisturb',
)
setting('hiddenNicknameSessions', '/chat_setting/get_hide_nickname', '/chat_setting/hide_nickname', 'hide')
