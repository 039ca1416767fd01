import type { JsonMap } from '../../model/json'
// oxlint-disable-next-line no-restricted-imports -- only the type: a player's failure travels as a reply
import type { BaseResponse } from '../../net/response/base_response'

/** Whatever the phone's recorder and players report. */
export class AudioEvent {
  constructor(readonly data: JsonMap) {}
}

export class AudioPositionChangedEvent {
  constructor(
    readonly audioId: string,
    /** In microseconds. */
    readonly position: number,
  ) {}
}

export class AudioPlayEndEvent {
  constructor(readonly audioId: string) {}
}

export class AudioStateChangeEvent {
  constructor(
    readonly audioId: string,
    readonly isPlaying: boolean,
  ) {}
}

/** These characters of a text are being spoken. */
export class TtsUnderlineProgressEvent {
  constructor(
    readonly id: string,
    readonly start: number,
    readonly end: number,
  ) {}
}

export class TtsEndEvent {
  constructor(readonly id: string) {}
}

export class VideoStateChangeEvent {
  constructor(
    readonly videoId: string,
    readonly isPlaying: boolean,
  ) {}
}

export class VideoVolumeOffEvent {
  constructor(
    readonly videoId: string,
    readonly volumeOff: boolean,
  ) {}
}

/** A file could not be played, because its address fails. */
export class HttpUrlErrorEvent {
  constructor(
    readonly response: BaseResponse,
    readonly url: string,
  ) {}
}

/** The progress itself is in the download registry. */
export class DownloadProgressUpdateEvent {}
