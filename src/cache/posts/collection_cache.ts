import { HttpApi } from '../../net/http_api'
import { PreferenceData } from '../../utils/preferences'
import { MarkedObjects } from './marked_objects'

const collections = new MarkedObjects({
  table: 'collection',
  flag: PreferenceData.isCollectionsSync,
  request: () => HttpApi.getSimpleCollections(),
  objects: reply => reply.collections,
  errorText: '同步收藏出错！',
})

export const CollectionCache = {
  createTableIfNotExists: collections.createTableIfNotExists,
  clean: collections.clean,
  load: collections.load,
  syncCollections: collections.sync,
  isCollection: collections.has,
  isDone: collections.isDone,
  addCollection: collections.add,
  removeCollection: collections.remove,
  watch: collections.watch,
}
