import { eventBus } from '../../eventbus/event_bus'
import * as events from '../../eventbus/events'
import * as results from '../../model/job_result'
import { MQTTMessageType as Type } from '../../model/push_message'

/** The result of a long server job: its event tells whoever waits for it. */
function announce<Result>(
  record: { fromJson(json: unknown): Result },
  event: new (result: Result) => object,
): (data: unknown) => void {
  return data => eventBus.fire(new event(record.fromJson(data)))
}

const announceAudio = announce(results.AITtsCloneResult, events.AITtsCloneResultEvent)

export const jobResults = {
  [Type.PushTextToSpeechClone]: announce(results.TtsCloneResult, events.TtsCloneResultEvent),
  [Type.PushAutomaticSpeechRecognition]: announce(results.AsrResult, events.AsrResultEvent),
  [Type.PushUseSpeakerInit]: announce(results.UseSpeakerInitResult, events.UseSpeakerInitResultEvent),
  [Type.PushUseSpeakerSwitch]: announce(results.UseSpeakerSwitchResult, events.UseSpeakerSwitchResultEvent),
  [Type.PushAIUserSpeakerPrepared]: announce(results.AISpeakerResult, events.AISpeakerResultEvent),
  [Type.PushAIStandInCheckKeyContent]: announce(
    results.AIStandInSettingCheckKeyContentResult,
    events.AIStandInSettingCheckKeyContentResultEvent,
  ),
  [Type.PushSetAIStandInSettings]: announce(
    results.AIStandInSettingsResult,
    events.SetAIStandInSettingsResultEvent,
  ),
  [Type.PushAIStandInChatAutoReply]: announce(
    results.AIStandInChatAutoReplyResult,
    events.AIStandInChatAutoReplyResultEvent,
  ),
  [Type.PushAIStandInSettingMatchResult]: announce(
    results.AIStandInSettingMatchResult,
    events.AIStandInSettingMatchResultEvent,
  ),
  [Type.PushAIStandInFriendlinessResult]: announce(
    results.AIStandInFriendlinessResult,
    events.AIStandInFriendlinessResultEvent,
  ),
  [Type.PushResetAIStandInSettingsDescAudio]: announce(
    results.ResetAIStandInSettingDescAudioResult,
    events.ResetAIStandInSettingDescAudioResultEvent,
  ),
  [Type.PushAITtsClone]: (data: unknown) => {
    if (data !== undefined && data !== null) announceAudio(data)
  },
  [Type.PushThirdPartLoginToken]: announce(results.ThirdPartLoginResult, events.ThirdPartLoginResultEvent),
  [Type.PushGenerateAIActorFace]: announce(results.AIActorAvatarResult, events.AIActorAvatarResultEvent),
  [Type.PushAIActorNewChat]: () => eventBus.fire(new events.NewAIActorChatEvent()),
  [Type.PushAIActorSessionChatImage]: announce(
    results.AIActorSessionChatImageResult,
    events.AIActorSessionChatImageResultEvent,
  ),
}
