import { text } from '../../model/json'
import { view } from './view'

/** An address to share or to show as a code. */
export class UrlResponse extends view({ url: text() }) {}

/** The id by which the next request, or a pushed result, refers to this one. */
export class RequestIdResponse extends view({ requestId: text() }) {}

/** What came of it, in words to show. */
export class RequestResultResponse extends view({ result: text() }) {}
