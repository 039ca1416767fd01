import { Collection } from '../../src/model/collection'
import { CollectionType, ObjectType } from '../../src/model/enum/enums'
import { SimpleCollection } from '../../src/model/marked_object'
import type { JsonMap } from '../../src/model/json'
import { FailureCode } from '../../src/net/response/failure_code'
import { page, Refusal, route, type Call } from '../api'
import { toPlain } from '../envelope'
import { chatOf, isReader, messages } from '../messages'
import { userOf } from '../people'
import { canSee, mediaOf, posts } from '../posts'
import { table } from '../world'

interface Collected {
  userId: string
  objectType: ObjectType
  objectId: string
  /** As it was when it was collected: messages and posts may go, what was collected stays. */
  object: JsonMap
  source: string
  createdAt: number
}

const collections = table<Collected>('collections')

const keyOf = ({ user, body }: Call) => `${user.id}-${body.text('objectId')}-${body.integer('objectType')}`

/** What the collection list shows of an object, and where it came from. */
function show(
  { world, user }: Call,
  objectType: ObjectType,
  objectId: string,
): { object: object; source: string } {
  if (objectType === ObjectType.User) {
    const person = userOf(world, objectId)
    return { object: { user: person }, source: `来自${person.name}的名片` }
  }
  const isMessage = objectType === ObjectType.Chat || objectType === ObjectType.MediaChat
  const message = isMessage ? messages(world).get(objectId) : undefined
  const commented = posts(world).get(message?.mediaId ?? '')
  if (message && (commented ? canSee(world, user.id, commented) : isReader(world, user.id, message))) {
    const { sender, content, audio, image, video } = chatOf(world, message)
    return { object: { content, audio, image, video }, source: `来自${sender?.name}` }
  }
  const [postId = '', index = '0'] = objectId.split('#')
  const post = posts(world).get(postId)
  if (!post || !canSee(world, user.id, post)) throw new Refusal(FailureCode.GroupGone, '内容不存在，无法收藏')
  const { content, audio, video, albumPaths, user: author } = mediaOf(world, post)
  const parts: Partial<Record<ObjectType, object>> = {
    [ObjectType.Media]: {
      mediaId: postId,
      cover: video?.coverLargePath ?? albumPaths[0]?.largePath,
      audio,
      content,
    },
    [ObjectType.MediaAudio]: { audio },
    [ObjectType.MediaVideo]: { video },
    [ObjectType.MediaAlbum]: { image: albumPaths[Number(index)] },
    [ObjectType.MediaContent]: { content },
  }
  return { object: parts[objectType] ?? {}, source: `来自${author.name}的动态` }
}

route('/collection/add_collection', call => {
  const [objectType, objectId] = [call.body.integer('objectType') as ObjectType, call.body.text('objectId')]
  const { object, source } = show(call, objectType, objectId)
  // The list shows an object by the first key that it has.
  const filled = Object.entries(toPlain(object) as JsonMap).filter(([, value]) => value)
  collections(call.world).set(keyOf(call), {
    userId: call.user.id,
    objectType,
    objectId,
    object: Object.fromEntries(filled),
    source,
    createdAt: call.now,
  })
})

route('/collection/delete_collection', call => void collections(call.world).delete(keyOf(call)))

/** Newest first. */
const collectedBy = ({ world, user }: Call) =>
  [...collections(world).values()].filter(({ userId }) => userId === user.id).reverse()

route('/collection/get_simple_collections', call => ({
  collections: collectedBy(call).map(({ objectType, objectId, createdAt }) =>
    SimpleCollection.of({ objectType, objectId, createdAt }),
  ),
}))

const belongs: Record<CollectionType, (collected: Collected) => boolean> = {
  [CollectionType.All]: () => true,
  [CollectionType.Media]: ({ objectType }) => objectType === ObjectType.Media,
  [CollectionType.Chat]: ({ objectType }) => objectType === ObjectType.Chat,
  [CollectionType.Audio]: ({ objectType, object }) => objectType !== ObjectType.Media && 'audio' in object,
  [CollectionType.Image]: ({ object }) => 'image' in object,
  [CollectionType.User]: ({ objectType }) => objectType === ObjectType.User,
}

route('/collection/get_collections_by_type', call => {
  const type = call.body.integer('collectionType') as CollectionType
  if (!(type in belongs)) throw new Refusal(4000, '参数错误：collectionType')
  const { collections: rows, ...cursor } = page(
    call.body,
    collectedBy(call).filter(belongs[type]),
    'collections',
  )
  return { collections: rows.map(collected => Collection.of(collected)), ...cursor }
})
