import { Synchronisation } from '../../answers/synchronisation'
import { MediaSettingSynchronizedEvent } from '../../eventbus/events'
import { HttpApi } from '../../net/http_api'
import { PreferenceData } from '../../utils/preferences'
import { withStoredFields } from '../../utils/stored_fields'

const {
  allowNotFriendCommentMedia,
  allowNotFriendLikeMedia,
  allowNotFriendLikeMediaComment,
  maxMediaComment,
  maxMediaLike,
  maxMediaCommentLike,
} = PreferenceData

const entries = {
  allowNotFriendCommentMedia,
  allowNotFriendLikeMedia,
  allowNotFriendLikeMediaComment,
  maxMediaComment,
  maxMediaLike,
  maxMediaCommentLike,
}

const sync = new Synchronisation({
  flag: PreferenceData.isMediaSettingSync,
  entries: Object.values(entries),
  async fetch(isCurrent) {
    const reply = await HttpApi.getMediaSetting()
    if (!isCurrent()) return false
    if (reply.code !== 0) throw new Error(reply.msg)
    // All are read before the first is kept: a reply that lacks one changes nothing.
    const limits = [reply.maxMediaComment, reply.maxMediaLike, reply.maxMediaCommentLike] as const
    allowNotFriendCommentMedia.setVal(reply.allowNotFriendComment === 1)
    allowNotFriendLikeMedia.setVal(reply.allowNotFriendLike === 1)
    allowNotFriendLikeMediaComment.setVal(reply.allowNotFriendLikeComment === 1)
    maxMediaComment.setVal(limits[0])
    maxMediaLike.setVal(limits[1])
    maxMediaCommentLike.setVal(limits[2])
    return true
  },
  event: MediaSettingSynchronizedEvent,
  errorText: '同步动态设置失败',
})

/** Who may comment on the user's posts and like them, and how often. */
export const PrefsMediaSetting = withStoredFields(entries, {
  get isSyncing() {
    return sync.isRunning
  },
  syncMediaSetting: () => sync.run(),
  /** A change of one may have been taken or not. */
  runAnew: () => sync.runAnew(),
  /** The server has just taken one. */
  noteChange: () => sync.noteChange(),
})
