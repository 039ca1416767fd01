import { FailureCode } from '../src/net/response/failure_code'
import { Refusal, type Call } from './api'
import { table } from './world'

/** Permission to upload something, and the duty to say afterwards what it was for. */
export interface Grant {
  userId: string
  types: number[]
  /**
   * The id of the message, post or other thing that will be made with this grant. Its files are stored under it
   * from the start, since phones find the files of a thing by its id.
   */
  objectId: string
  /** What the objects' keys begin with. */
  basePath: string
  secret: string
  isUsed: boolean
  createdAt: number
}

export const grants = table<Grant>('grants')
/** Permission to read whatever is stored. */
export const readGrants = table<Pick<Grant, 'userId' | 'secret' | 'createdAt'>>('readGrants')
/** In seconds. */
export const grantLifetime = 3600

/** Every request that makes something names its grant, once: a repeated request makes nothing twice. */
export function takeGrant({ world, user }: Pick<Call, 'world' | 'user'>, requestId: string): Grant {
  const grant = grants(world).get(requestId)
  if (!grant || grant.userId !== user.id) throw new Refusal(6010, '请求已失效，请重试')
  if (grant.isUsed) throw new Refusal(FailureCode.GrantUsed, '请勿重复提交')
  grant.isUsed = true
  return grant
}
