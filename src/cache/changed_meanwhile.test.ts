import { expect, test } from 'vitest'
import { chatSwitches, PrefsChatSetting } from '../manager/settings/prefs_chat_setting'
import { account } from '../model/account'
import { ObjectType } from '../model/enum/enums'
import { Group } from '../model/group'
import { newPhone, signIn } from '../testing/account'
import { FakeServer } from '../testing/fake_server'
import { CollectionCache } from './posts/collection_cache'
import { GroupCache } from './people/group_cache'
import { LikeCache } from './posts/like_cache'
import { UserRemarkCache } from './people/user_remark_cache'

const post = { objectId: 'post', objectType: ObjectType.Media }
const family = Group.of({ id: 'family', name: '家人' })

interface Case {
  path: string
  /** What the server says before the change, and what it says after it. */
  replies: [object, object]
  synchronise: () => Promise<void>
  change: () => Promise<unknown>
  isChanged: () => boolean | Promise<boolean>
}

const cases: Record<string, Case> = {
  'a like': {
    path: '/like/get_simple_likes',
    replies: [{ likes: [] }, { likes: [post] }],
    synchronise: LikeCache.syncLikes,
    change: () => LikeCache.addLike(post.objectId, post.objectType),
    isChanged: () => LikeCache.isLike(post.objectId, post.objectType),
  },
  'the end of a collection': {
    path: '/collection/get_simple_collections',
    replies: [{ collections: [post] }, { collections: [] }],
    synchronise: CollectionCache.syncCollections,
    change: () => CollectionCache.removeCollection(post.objectId, post.objectType),
    isChanged: () => !CollectionCache.isCollection(post.objectId, post.objectType),
  },
  'a remark': {
    path: '/friend/get_friend_remarks',
    replies: [{ remarks: {} }, { remarks: { li: '老李' } }],
    synchronise: UserRemarkCache.syncFriendRemarks,
    change: () => UserRemarkCache.updateRemark('li', '老李'),
    isChanged: () => account.userRemarks.get('li') === '老李',
  },
  'a set of friends': {
    path: '/group/get_groups_with_members',
    replies: [{ groups: [] }, { groups: [family.toJson()] }],
    synchronise: GroupCache.syncGroups,
    change: () => GroupCache.addGroup(family),
    isChanged: async () => (await GroupCache.getGroups()).length === 1,
  },
  'a pinned conversation': {
    path: '/chat_setting/get_top',
    replies: [{ sessionIds: [] }, { sessionIds: ['li'] }],
    synchronise: PrefsChatSetting.syncChatSetting,
    change: () => chatSwitches.top.change(true, 'li'),
    isChanged: () => account.topIds.includes('li'),
  },
}

test.each(Object.entries(cases))(
  '%s isn’t undone by a reply that was on its way before',
  async (_, { path, replies: [before, after], synchronise, change, isChanged }) => {
    await newPhone()
    await signIn('me')
    const server = new FakeServer()
    for (const setting of ['get_hide_nickname', 'get_do_not_disturb'])
      server.answers[`/chat_setting/${setting}`] = () => ({ sessionIds: [] })
    server.answers[path] = async () => {
      server.answers[path] = () => after
      await change()
      return before
    }
    await synchronise()
    expect(await isChanged()).toBe(true)
  },
)
