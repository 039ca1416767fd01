import { eventBus } from '../../../eventbus/event_bus'
import { UpdateAISpeakerEvent } from '../../../eventbus/events'
import type { AISpeaker } from '../../../model/ai_speaker'
import { state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { addressOf, PrefsAISpeakerSetting } from '../../../utils/prefs_ai_speaker_setting'
import { EditorState, TextEditorState } from '../../../widget/editor/editor_state'

export class EditAISpeakerNamePageState extends TextEditorState<{ speaker: AISpeaker }, AISpeaker> {
  protected get initialText() {
    return this.args.speaker.name
  }

  async finish() {
    if (!this.text) return
    await this.send(
      () => HttpApi.editSpeakerName({ ...addressOf(this.args.speaker), name: this.text.trim() }),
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
    const { modelId, speakerId, isPublic } = this.args.speaker
    if (this.isPublic === isPublic) return
    await this.send(
      () => HttpApi.setSpeakerIsPublic({ modelId, speakerId, isPublic: this.isPublic }),
      ({ speaker }) => speaker,
    )
  }
}
