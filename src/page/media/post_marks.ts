import { CollectionCache } from '../../cache/posts/collection_cache'
import { LikeCache } from '../../cache/posts/like_cache'
import { mediaChanges } from '../../cache/posts/media_cache'
import { type Cancel, eventBus } from '../../eventbus/event_bus'
import { ObjectLikeEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { ObjectType } from '../../model/enum/enums'
import { SimpleUser } from '../../model/user'
import { HttpApi } from '../../net/http_api'
import { showErrorSnackBar } from '../../utils/message'
import { Watchers } from '../../utils/watchers'

const watchers = new Watchers()
// One whose reply was lost may turn out to have been set.
for (const marks of [LikeCache, CollectionCache]) marks.watch(() => watchers.tell())

/** Calls back whenever a post's heart or star changes, on whichever screen. */
export function watchPostMarks(changed: () => void): Cancel {
  return watchers.add(changed)
}

const keyOf = (mediaId: string) => `${account.loginUserId} ${mediaId}`

/**
 * The heart or the star of all posts. It flips at once and is stored when the server agrees. What is on its way is
 * known here and not in a bar, since a post can have several bars, at once or one after another.
 */
class PostMark {
  /** By account and post. */
  readonly #pending = new Map<string, boolean>()

  constructor(
    private readonly isStored: (objectId: string, objectType: ObjectType) => boolean,
    private readonly save: (mediaId: string, isOn: boolean) => Promise<void>,
  ) {}

  isOn(mediaId: string): boolean {
    return this.#pending.get(keyOf(mediaId)) ?? this.isStored(mediaId, ObjectType.Media)
  }

  async toggle(mediaId: string) {
    const key = keyOf(mediaId)
    if (this.#pending.has(key)) return
    const isOn = !this.isOn(mediaId)
    this.#pending.set(key, isOn)
    watchers.tell()
    try {
      await this.save(mediaId, isOn)
    } finally {
      this.#pending.delete(key)
      watchers.tell()
    }
  }
}

export const postLike = new PostMark(LikeCache.isLike, async (mediaId, isLike) => {
  const isCurrent = account.watch()
  const reply = await HttpApi.setMediaLike({ isLike, mediaId })
  const isDone = await LikeCache.isDone(reply, mediaId, ObjectType.Media, isLike)
  if (!isCurrent()) return
  if (!isDone) return showErrorSnackBar(reply.msg)
  const me = SimpleUser.fromUser(account.loginUser!)
  mediaChanges.note(mediaId, media => media.likesAfter(me, isLike))
  // The likers' row needn't wait for the disk.
  eventBus.fire(new ObjectLikeEvent(mediaId, ObjectType.Media, isLike))
  await (isLike ? LikeCache.addLike : LikeCache.removeLike)(mediaId, ObjectType.Media)
})

/** The star itself says whether it worked. */
export const postCollection = new PostMark(CollectionCache.isCollection, async (objectId, isOn) => {
  const isCurrent = account.watch()
  const objectType = ObjectType.Media
  const reply = await (isOn ? HttpApi.addCollection : HttpApi.deleteCollection)({ objectType, objectId })
  if (!(await CollectionCache.isDone(reply, objectId, objectType, isOn)) || !isCurrent()) return
  await (isOn ? CollectionCache.addCollection : CollectionCache.removeCollection)(objectId, objectType)
})
