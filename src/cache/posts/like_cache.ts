import { eventBus } from '../../eventbus/event_bus'
import { ObjectLikeEvent } from '../../eventbus/events'
import { HttpApi } from '../../net/http_api'
import { PreferenceData } from '../../utils/preferences'
import { MarkedObjects } from './marked_objects'

const likes = new MarkedObjects({
  table: '"like"',
  flag: PreferenceData.isLikesSync,
  request: () => HttpApi.getSimpleLikes(),
  objects: reply => reply.likes,
  errorText: '同步点赞列表出错！',
  onFound: (...like) => eventBus.fire(new ObjectLikeEvent(...like)),
})

export const LikeCache = {
  createTableIfNotExists: likes.createTableIfNotExists,
  clean: likes.clean,
  load: likes.load,
  syncLikes: likes.sync,
  isLike: likes.has,
  isDone: likes.isDone,
  holdsOnServer: likes.holdsOnServer,
  addLike: likes.add,
  removeLike: likes.remove,
  watch: likes.watch,
}
