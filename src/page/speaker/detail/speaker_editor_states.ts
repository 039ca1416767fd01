import { eventBus } from '../../../eventbus/event_bus'
import { UpdateAISpeakerEvent } from '../../../eventbus/events'
import type { AISpeaker } from '../../../model/ai_speaker'
import { state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { addressOf, PrefsAISpeakerSetting, speakerChanges } from '../../../utils/prefs_ai_speaker_setting'
import { EditorState, TextEditorState } from '../../../widget/editor/editor_state'

export class EditAISpeakerNamePageState extends TextEditorState<{ speaker: AISpeaker }, AISpeaker> {
  protected get initialText() {
    return this.args.speaker.name
  }

  async finish() {
    if (!this.text) return
    const address = addressOf(this.args.speaker)
    const name = this.text.trim()
    await this.send(
      () =>
        speakerChanges.save(address.speakerId, { name }, () => HttpApi.editSpeakerName({ ...address, name })),
      ({ speaker }) => {
        if (speaker.speakerId === PrefsAISpeakerSetting.currentSpeaker?.speakerId)
          PrefsAISpeakerSetting.setCurrentSpeaker(speaker)
        eventBus.fire(new UpdateAISpeakerEvent(speaker))
        return speaker
      },
    )
  }
}

export class EditAISpeakerPermissionPageState extends EditorState<{ speaker: AISpeaker }, AISpeaker> {
  @state accessor isPublic = false

  override initState() {
    this.isPublic = this.args.speaker.isPublic
  }

  async finish() {
    const { isPublic, args } = this
    const { modelId, speakerId } = args.speaker
    if (isPublic === args.speaker.isPublic) return
    await this.send(
      () =>
        speakerChanges.save(speakerId, { isPublic }, () =>
          HttpApi.setSpeakerIsPublic({ modelId, speakerId, isPublic }),
        ),
      ({ speaker }) => speaker,
    )
  }
}
