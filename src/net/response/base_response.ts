/** The envelope in which every server call ends, a failure included. Typed views add getters that read `data`. */
export class BaseResponse {
  constructor(
    readonly code: number,
    readonly msg: string,
    readonly data?: unknown,
    /** The request was made again, since the reply to the first was lost. */
    readonly isOfRepeat?: boolean,
  ) {}
}
