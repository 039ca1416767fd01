import { CollectionCache } from '../cache/collection_cache'
import { LikeCache } from '../cache/like_cache'
import { eventBus } from '../eventbus/event_bus'
import { ObjectLikeEvent } from '../eventbus/events'
import { account } from '../model/account'
import type { ObjectType } from '../model/enum/enums'
import { HttpApi } from '../net/http_api'
import { showErrorSnackBar, showSnackBar } from '../utils/message'

/** Likes something, or takes the like back. It shows at once, and is undone when the server refuses. */
export async function setLike(objectId: string, objectType: ObjectType, isLike: boolean) {
  const isCurrent = account.watch()
  const store = async (isLiked: boolean) => {
    await (isLiked ? LikeCache.addLike : LikeCache.removeLike)(objectId, objectType)
    if (isCurrent()) eventBus.fire(new ObjectLikeEvent(objectId, objectType, isLiked))
  }
  const request = isLike ? HttpApi.addLike : HttpApi.deleteLike
  const [reply] = await Promise.all([request({ objectType, objectId }), store(isLike)])
  if (reply.code === 0 || !isCurrent()) return
  showErrorSnackBar(reply.msg)
  await store(!isLike)
}

/** Collects something, or takes it out of the collection, once the server has agreed. Answers whether it has. */
export async function setCollection(
  objectId: string,
  objectType: ObjectType,
  isCollection: boolean,
  onRefusal = showErrorSnackBar,
): Promise<boolean> {
  const isCurrent = account.watch()
  const request = isCollection ? HttpApi.addCollection : HttpApi.deleteCollection
  const { code, msg } = await request({ objectType, objectId })
  if (!isCurrent()) return false
  if (code !== 0) {
    onRefusal(msg)
    return false
  }
  await (isCollection ? CollectionCache.addCollection : CollectionCache.removeCollection)(
    objectId,
    objectType,
  )
  if (isCollection) showSnackBar('已收藏')
  else showSnackBar('已取消收藏', { iconData: 'close' })
  return true
}
