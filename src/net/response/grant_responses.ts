import { anything, asText, map, required, text } from '../../model/json'
import { view } from './view'

/** Permission to upload under `basePath`. The request that makes use of the files names `requestId`. */
export class GetPublishPermissionResponse extends view({
  basePath: required(text()),
  requestId: required(asText()),
  /** Goes to the uploader as it is. */
  token: anything(),
}) {}

/** Permission to read: what the addresses of stored files are signed with. */
export class GetResourcePermissionResponse extends view({ token: required(map()) }) {}
