import type { AISpeaker } from '../../model/ai_speaker'
import type { Audio } from '../../model/audio'
import type { ChatData } from '../../model/chat_data'
import type { EditMenuType } from '../../model/enum/edit_menu_type'
import type { MediaPermissionType, ObjectType } from '../../model/enum/enums'

export class DeleteMediaEvent {
  constructor(readonly mediaId: string) {}
}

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

/** An entry of a comment's menu was chosen, in the feed or on the post's own page. */
export class MediaChatActionEvent {
  constructor(
    readonly mediaId: string,
    readonly chatData: ChatData,
    readonly menuType: EditMenuType,
    readonly isDetail: boolean,
  ) {}
}

export type MediaDetailAction =
  | { actionType: 'onClickMenu' }
  | { actionType: 'onSendText'; text: string; atUserMap: Map<string, string> }
  | { actionType: 'onSendAudio'; asrRequestId: string; audio: Audio }
  | {
      actionType: 'onSendAIOfficialCommonAudio'
      speaker: AISpeaker
      commonAudioId: string
      audio: Audio
    }
  | {
      actionType: 'onSendAIOfficialDIYAudio'
      ttsCloneRequestId: string
      audio: Audio
      atUserMap: Map<string, string>
    }

/** The bottom bar of a post's page was used. */
export class MediaDetailActionEvent {
  constructor(
    readonly mediaId: string,
    readonly data: MediaDetailAction,
  ) {}
}

/** The control with this key has opened its send-action panel at this place; with an empty key, it has closed. */
export class SelectedActionButtonEvent {
  constructor(
    readonly key: string,
    readonly offset: { x: number; y: number },
  ) {}
}

/** The feed is visible again. */
export class CheckMediaVideoPlayEvent {}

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
