import type { ObjectType } from '../src/model/enum/enums'
import { table, type World } from './world'

interface LikedObject {
  objectType: ObjectType
  objectId: string
  /** User id to the time of the like, oldest first. */
  likers: Map<string, number>
}

export const likedObjects = table<LikedObject>('likedObjects')

const keyOf = (objectType: ObjectType, objectId: string) => `${objectId}-${objectType}`

/** Who likes something, newest first. */
export const likersOf = (world: World, objectType: ObjectType, objectId: string): string[] =>
  [...(likedObjects(world).get(keyOf(objectType, objectId))?.likers.keys() ?? [])].reverse()

/** False when nothing changed. */
export function setLike(
  { world, now }: { world: World; now: number },
  userId: string,
  objectType: ObjectType,
  objectId: string,
  isLike: boolean,
): boolean {
  const key = keyOf(objectType, objectId)
  const liked = likedObjects(world).get(key) ?? { objectType, objectId, likers: new Map() }
  if (liked.likers.has(userId) === isLike) return false
  if (isLike) liked.likers.set(userId, now)
  else liked.likers.delete(userId)
  likedObjects(world).set(key, liked)
  return true
}
