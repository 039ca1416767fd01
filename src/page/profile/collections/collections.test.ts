import { expect, test } from 'vitest'
import { CollectionCache } from '../../../cache/posts/collection_cache'
import { Collection } from '../../../model/collection'
import { ObjectType } from '../../../model/enum/enums'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { startScreen } from '../../../testing/screens'
import { installMessenger } from '../../../utils/message'
import { readCollected } from './collected'
import { CollectionListPageState } from './collection_list_page_state'

test.each([
  [ObjectType.Media, { content: '看', audio: {}, cover: 'a/cover' }, 'postCover'],
  [ObjectType.Media, { content: '看', audio: {} }, 'postVoice'],
  [ObjectType.Chat, { content: '看', audio: {} }, 'voice'],
  [ObjectType.Chat, { content: '看', image: {} }, 'picture'],
  [ObjectType.MediaChat, { content: '看', image: {} }, 'chatText'],
  [ObjectType.Chat, {}, 'unknown'],
  [ObjectType.Chat, { video: 'broken' }, 'unknown'],
  [ObjectType.AISpeaker, { content: '看' }, 'unknown'],
])('an object of type %i with %o is shown as %s', (objectType, object, kind) => {
  expect(readCollected(Collection.of({ objectType, object })).kind).toBe(kind)
})

test('a list follows the stars that are given and taken away on other pages, as far as it is loaded', async () => {
  await newPhone()
  await signIn('me')
  let ids = ['a', 'b', 'c']
  answerRequests({
    '/collection/get_collections_by_type': ({ lastScore }: { lastScore: string }) => {
      const next = Number(lastScore) + 1
      const collections = ids.slice(next - 1, next).map(objectId => ({ objectId, object: {} }))
      return { collections, lastScore: `${next}`, noMoreData: next >= ids.length }
    },
  })
  const page = startScreen(new CollectionListPageState(), undefined)
  const shown = () => page.list.items.map(({ collection }) => collection.objectId).join('')
  await expect.poll(shown).toBe('a')
  await page.list.loadMore()
  const [first] = page.list.items
  ids = ['new', 'a', 'c']
  await CollectionCache.removeCollection('b', ObjectType.Media)
  await expect.poll(shown).toBe('newa')
  expect(page.list.items[1]).toBe(first)
})

test('deleted ones are left out, a broken one can be removed, and a refused removal keeps the row', async () => {
  await newPhone()
  await signIn('me')
  const said: string[] = []
  installMessenger({ showSnackBar: text => void said.push(text), showToast() {} })
  const collections = [
    { objectId: 'gone', objectType: ObjectType.Chat, deletedAt: 1 },
    { objectId: 'broken', objectType: ObjectType.Chat, object: 'no object' },
  ]
  const answers: Record<string, unknown> = {
    '/collection/get_collections_by_type': { collections, noMoreData: true },
  }
  answerRequests(answers)
  const page = new CollectionListPageState().start()
  await expect.poll(() => page.list.items).toMatchObject([{ collected: { kind: 'unknown' } }])
  await page.remove(page.list.items[0]!)
  answers['/collection/delete_collection'] = {}
  await page.remove(page.list.items[0]!)
  expect([said, page.list.isEmpty]).toEqual([['取消收藏失败', '已取消收藏'], true])
})
