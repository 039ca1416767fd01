import { lookUp } from '../../answers/look_up'
import { MediaCache } from '../../cache/posts/media_cache'
import { eventBus } from '../../eventbus/event_bus'
import { DeleteMediaEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { Media } from '../../model/chat'
import type { ObjectType } from '../../model/enum/enums'
import { appNavigator } from '../../navigation/navigator'
import { HttpApi } from '../../net/http_api'
import { FailureCode, isUnsure } from '../../net/response/failure_code'
import { showErrorSnackBar } from '../../utils/message'
import { BottomMenuAction, showBottomMenu } from '../../widget/dialogs/bottom_menu'
import { openProfile } from '../../widget/people/open_profile'

export const openPost = ({ id }: Media) =>
  void appNavigator.push('/mediaDetail', { mediaId: id, albumIndex: 0 })

export const openVisibility = ({ id, permissionType }: Media) =>
  void appNavigator.push('/editMediaPermission', { mediaId: id, permissionType })

export const openLikers = (objectId: string, objectType: ObjectType) =>
  void appNavigator.push('/mediaLikes', { objectId, objectType })

/** Takes a post that is gone from every screen, and from the phone. */
export async function forgetPost(mediaId: string) {
  await MediaCache.deleteMedia(mediaId)
  eventBus.fire(new DeleteMediaEvent(mediaId))
}

async function deleteMedia(mediaId: string) {
  const isCurrent = account.watch()
  const reply = await appNavigator.showBusy(HttpApi.deleteMedia({ mediaId }))
  if (!isCurrent()) return
  if (reply.code === 0) return forgetPost(mediaId)
  showErrorSnackBar(reply.msg)
  if (isUnsure(reply))
    void lookUp(
      () => HttpApi.getMedia({ mediaId }),
      ({ code }) => code === FailureCode.MediaDeleted && forgetPost(mediaId),
    )
}

/** Offers what can be done with a whole post, and does what is chosen. Ends when the menu has closed. */
export async function showPostMenu(media: Media, { isDetail = false, canDelete = true } = {}) {
  const isOwn = media.user.isLoginUser
  const entries: [BottomMenuAction, isOffered: boolean, act: () => unknown][] = [
    [BottomMenuAction.ShareMedia, true, () => appNavigator.push('/mediaShare', { media })],
    [BottomMenuAction.DetailMedia, !isDetail, () => openPost(media)],
    [BottomMenuAction.EditMediaPermissionType, isOwn, () => openVisibility(media)],
    [BottomMenuAction.DeleteMedia, isOwn && canDelete, () => deleteMedia(media.id)],
    [BottomMenuAction.ToUserProfile, !isOwn, () => openProfile(media.user)],
    [BottomMenuAction.ComplaintMedia, !isOwn, () => appNavigator.push('/complaintUser', { media })],
  ]
  const offered = entries.filter(([, isOffered]) => isOffered)
  const choice = await showBottomMenu(offered.map(([action]) => action))
  offered.find(([action]) => action === choice)?.[2]()
}
