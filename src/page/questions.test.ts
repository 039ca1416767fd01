import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { HttpApi } from '../net/http_api'

/**
 * They ask by themselves, and nobody misses what doesn't come: the user's next tap or scroll asks again, or they see to it
 * in a way of their own. Every other screen has `learn`, or hands its question to a list or a look-up.
 */
const askersOfTheirOwn = [
  // A tap wants the answer.
  'page/actor/form/actor_form_state.ts',
  'page/chat/player/topic/edit_topic_permission_page.tsx',
  'page/friend/search/search_states.ts',
  'page/profile/setting/account/code_states.ts',
  'page/profile/status/edit_status_page_state.ts',
  'page/speaker/detail/ai_speaker_detail_page_state.ts',
  'widget/create_stand_in.ts',
  // The next page, which the user scrolls or plays towards.
  'page/chat/player/topic/topic_player_page_state.ts',
  'page/media/player/post_comments.ts',
  'page/media/player/post_window.ts',
  'page/media/post_state.ts',
  'page/media/visibility/audience.ts',
  'page/speaker/list/speaker_list_states.ts',
  'page/standin/directory/ai_stand_in_list_page_state.ts',
  // Asked again at each return of the connection, or as long as it lasts.
  'page/actor/chat/actor_history.ts',
  'page/chat/topic_mode.ts',
  'page/media/visibility/visibility_changes.ts',
  'page/profile/setting/account/account_security_page_state.ts',
  'page/standin/own/user_ai_stand_in_page_state.ts',
]

const questions = new Set(
  Object.entries(HttpApi).flatMap(([name, endpoint]) => ('isQuestion' in endpoint ? [name] : [])),
)

/** Calls one itself, and not in a function that somebody else calls for it. */
const asksItself = (code: string) =>
  [...code.matchAll(/(=>\s*)?\bHttpApi\.(\w+)\(/g)].some(
    ([, isHanded, name]) => !isHanded && questions.has(name!),
  )

test('no screen asks the server a question that it would have to remember to repeat', () => {
  const root = join(import.meta.dirname, '..')
  const askers = ['page', 'widget', 'navigation'].flatMap(folder =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
      .filter(file => /\.tsx?$/.test(file) && !file.includes('.test.'))
      .map(file => join(folder, file))
      .filter(file => asksItself(readFileSync(join(root, file), 'utf8'))),
  )
  expect(askers.sort()).toEqual([...askersOfTheirOwn].sort())
})
