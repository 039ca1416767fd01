import { HeldValues } from '../../../answers/held_values'
import { whatHolds } from '../../../answers/look_up'
import { MediaCache, mediaChanges } from '../../../cache/posts/media_cache'
import { eventBus } from '../../../eventbus/event_bus'
import { UpdateMediaPermissionEvent } from '../../../eventbus/events'
import { Media } from '../../../model/chat'
import type { MediaPermissionType } from '../../../model/enum/enums'
import { HttpApi } from '../../../net/http_api'
import { FailureCode } from '../../../net/response/failure_code'
import type { MediaResponse } from '../../../net/response/media_responses'
import { forgetPost } from '../post_menu'

// Whoever reads that his post is private must be able to rely on it: after a failure the server tells what holds.

const heldKinds = new HeldValues<MediaPermissionType>()

/** Posts of which only the server knows who can see them: it couldn't be reached after a change. */
const uncertain = new Set<string>()

/** Whether what is shown may be wrong, so that choosing it again is a change, too. */
export const isUncertain = (mediaId: string) => uncertain.has(mediaId)

/** Shows who can see a post, but for what is still on its way. */
async function show(mediaId: string, kind: MediaPermissionType) {
  const post = mediaChanges.applyTo(Media.of({ id: mediaId, permissionType: kind }), mediaChanges.mark)
  eventBus.fire(new UpdateMediaPermissionEvent(mediaId, post.permissionType))
  await MediaCache.updatePermission(mediaId, kind)
}

/**
 * Lets other people see a post than those who could until now, by what is shown. Gives why it failed, or nothing if the
 * user has signed out meanwhile.
 */
export const changeVisibility = (
  mediaId: string,
  shown: MediaPermissionType,
  permissionType: MediaPermissionType,
) =>
  heldKinds.during(mediaId, shown, async held => {
    // At once, since the user may leave and come back to it before the server has answered.
    eventBus.fire(new UpdateMediaPermissionEvent(mediaId, permissionType))
    const ask = async () => {
      const reply = await HttpApi.getMedia({ mediaId })
      if (reply.code === FailureCode.MediaDeleted) await forgetPost(mediaId)
      if (reply.code !== 0) uncertain.add(mediaId)
      return reply
    }
    const read = ({ media }: MediaResponse) => {
      uncertain.delete(mediaId)
      held.value = media.permissionType
      return { permissionType: held.value }
    }
    const reply = await mediaChanges.save(
      mediaId,
      { permissionType },
      () => HttpApi.setMediaReadablePermission({ mediaId, permissionType }),
      whatHolds(mediaChanges, mediaId, ask, read, () => show(mediaId, held.value)),
    )
    if (!reply) return undefined
    if (reply.code === 0) {
      held.value = permissionType
      uncertain.delete(mediaId)
    }
    if (held.value !== permissionType) {
      await show(mediaId, held.value)
      return { isDone: false, msg: reply.msg }
    }
    await MediaCache.updatePermission(mediaId, permissionType)
    return { isDone: true, msg: '' }
  })
