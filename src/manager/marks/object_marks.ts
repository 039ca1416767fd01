import { HeldValues } from '../../answers/held_values'
import { OwnChanges } from '../../answers/own_changes'
import { CollectionCache } from '../../cache/posts/collection_cache'
import { LikeCache } from '../../cache/posts/like_cache'
import { eventBus } from '../../eventbus/event_bus'
import { ObjectLikeEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { ObjectType } from '../../model/enum/enums'
import { HttpApi } from '../../net/http_api'
import { HttpErrorResponse, Network } from '../../net/network'
import { isUnsure } from '../../net/response/failure_code'
import { showErrorSnackBar, showSnackBar } from '../../utils/message'

const heldLikes = new HeldValues<boolean>()
/** The server is told of one tap after another. */
const likeChanges = new OwnChanges<{ id: string; isLike: boolean }>()

/** Likes something, or takes the like back. It shows at once, and is undone when the server refuses the last tap. */
export async function setLike(objectId: string, objectType: ObjectType, isLike: boolean) {
  // Nothing is shown that would only be undone, and that would be taken for an answer to an earlier tap.
  if (!Network.isNetworkAvailable()) return showErrorSnackBar(HttpErrorResponse.network.msg)
  const isCurrent = account.watch()
  const keep = (isLiked: boolean) =>
    (isLiked ? LikeCache.addLike : LikeCache.removeLike)(objectId, objectType)
  /** Posts count what they are told of: nothing is told twice. */
  const show = async (held: { shown: boolean }, isLiked: boolean) => {
    if (held.shown === isLiked) return
    held.shown = isLiked
    await keep(isLiked)
    if (isCurrent()) eventBus.fire(new ObjectLikeEvent(objectId, objectType, isLiked))
  }
  const id = `${objectType} ${objectId}`
  const request = isLike ? HttpApi.addLike : HttpApi.deleteLike
  await heldLikes.during(id, LikeCache.isLike(objectId, objectType), async held => {
    const saving = likeChanges.save(id, { isLike }, () => request({ objectType, objectId }))
    const [reply] = await Promise.all([saving, show(held, isLike)])
    if (!reply) return
    held.isUnsure = isUnsure(reply) || (held.isUnsure && reply.code !== 0)
    if (reply.code === 0) {
      held.value = isLike
      // The server's list may have come meanwhile, and been read before this got there.
      return keep(held.shown)
    }
    if (held.changes > 1) return
    do {
      await show(held, held.value)
      // Once it is undone here, the server's list may know better: an earlier tap may have got there, too.
      const { shown } = held
      if (held.isUnsure && (await LikeCache.holdsOnServer(objectId, objectType, !shown)))
        Object.assign(held, { value: !shown, isUnsure: false })
      if (!isCurrent()) return
      // The user has tapped again: what the list may still tell of this tap is out of date.
      if (held.shown !== shown) await keep(held.shown)
      if (held.changes > 1) return
      // What was learnt is still to be shown, or what became of a tap that has come and gone meanwhile.
    } while (held.shown !== held.value)
    if (held.value !== isLike && isCurrent()) showErrorSnackBar(reply.msg)
  })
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
  const reply = await request({ objectType, objectId })
  const isDone = await CollectionCache.isDone(reply, objectId, objectType, isCollection)
  if (!isCurrent()) return false
  if (!isDone) {
    onRefusal(reply.msg)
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
