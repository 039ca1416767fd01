import type { MediaPermissionType, ObjectType } from '../../model/enum/enums'

export class DeleteMediaEvent {
  constructor(readonly mediaId: string) {}
}

/** Who may react to the user's posts has been read from the server. */
export class MediaSettingSynchronizedEvent {}

export class UpdateMediaPermissionEvent {
  constructor(
    readonly mediaId: string,
    readonly permissionType: MediaPermissionType,
  ) {}
}

/** Something was liked, or no longer is. */
export class ObjectLikeEvent {
  constructor(
    readonly objectId: string,
    readonly objectType: ObjectType,
    readonly isLike: boolean,
  ) {}
}

/** The control with this key has opened its send-action panel at this place; with an empty key, it has closed. */
export class SelectedActionButtonEvent {
  constructor(
    readonly key: string,
    readonly offset: { x: number; y: number },
  ) {}
}

export class OSSMediaUploadEvent {
  constructor(readonly progress: number) {}
}

/** The editor has written this video and its cover. */
export class EditVideoFinishEvent {
  constructor(
    readonly videoPath: string,
    readonly coverPath: string,
  ) {}
}
