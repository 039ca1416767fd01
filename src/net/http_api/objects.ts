import { phone } from '../../channel/phone'
import { CollectionType, ComplaintType, ObjectType } from '../../model/enum/enums'
import { indexOf, text } from '../../model/json'
import {
  CollectionsResponse,
  GetMessageSettingResponse,
  SimpleCollectionsResponse,
  SimpleLikesResponse,
  StatusResponse,
} from '../response/media_responses'
import { id, naming, oneOrZero, voice } from './body_fields'
import { ask, change } from './endpoint'

/** Anything that can be liked, collected or complained about. */
const object = { objectType: naming(indexOf(ObjectType)), objectId: id() }

export const getSimpleLikes = ask('/like/get_simple_likes', {}, SimpleLikesResponse)
export const addLike = change('/like/add_like', object, undefined, 'like')
export const deleteLike = change('/like/delete_like', object, undefined, 'like')

export const getSimpleCollections = ask('/collection/get_simple_collections', {}, SimpleCollectionsResponse)
export const getCollectionsByType = ask(
  '/collection/get_collections_by_type',
  { lastScore: '', size: 20, collectionType: indexOf(CollectionType) },
  CollectionsResponse,
)
export const addCollection = change('/collection/add_collection', object, undefined, 'collection')
export const deleteCollection = change('/collection/delete_collection', object, undefined, 'collection')

/** Told twice it is still one complaint. */
export const addComplaint = change('/complaint/add_complaint', {
  objectId: object.objectId,
  objectType: object.objectType,
  complaintType: indexOf(ComplaintType),
  version: () => phone().appVersion,
  /** The phone's own description of itself. */
  deviceInfo: text(),
})

export const setAIStatus = change(
  '/status/set_ai',
  { condition: text(), requestId: text(), ...voice },
  StatusResponse,
)

const show = oneOrZero()

export const getMessageSetting = ask('/message_setting/get_message_setting', {}, GetMessageSettingResponse)
export const setShowInAppNotification = change('/message_setting/set_show_in_app_notification', { show })
export const setShowNotificationDetail = change('/message_setting/set_show_notification_detail', { show })
