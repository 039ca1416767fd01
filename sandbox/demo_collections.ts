import { ObjectType } from '../src/model/enum/enums'
import { welcome } from './api'
import { canSee, posts } from './posts'

/** Oldest first: what is collected of the demo post with that text. */
const collected: [ObjectType, postText: string][] = [
  [ObjectType.MediaContent, '静坐，喝茶。'],
  [ObjectType.MediaVideo, '骑到海边，天刚好黑了。'],
  [ObjectType.MediaAudio, '第一次发动态，大家好！'],
  [ObjectType.MediaAlbum, '今天的月亮特别圆。'],
  [ObjectType.Media, '练琴第一天。'],
  [ObjectType.Media, '周末去划船吗？'],
]

/** A new account has something of each kind in its collections. */
welcome(async ({ world, as }, { id }) => {
  const postOf = (text: string) => [...posts(world).values()].find(({ content }) => content === text)!
  const collect = (objectType: ObjectType, objectId: string) =>
    as(id, '/collection/add_collection', { objectType, objectId })
  for (const [objectType, text] of collected) {
    const post = postOf(text)
    // Who has signed in as its author may have deleted it. A picture is named by its place in the post.
    if (canSee(world, id, post))
      await collect(objectType, post.id + (objectType === ObjectType.MediaAlbum ? '#0' : ''))
  }
  await collect(ObjectType.User, postOf('静坐，喝茶。').userId)
})
