import { whatHolds } from '../../../answers/look_up'
import { eventBus } from '../../../eventbus/event_bus'
import { UpdateAISpeakerEvent } from '../../../eventbus/events'
import {
  addressOf,
  PrefsAISpeakerSetting,
  speakerChanges,
} from '../../../manager/settings/prefs_ai_speaker_setting'
import type { AISpeaker } from '../../../model/ai_speaker'
import { state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { EditorState, TextEditorState } from '../../../widget/editor/editor_state'

/** Every screen shows one's voice as the server has it. */
function tell(speaker: AISpeaker) {
  if (speaker.speakerId === PrefsAISpeakerSetting.currentSpeaker?.speakerId)
    PrefsAISpeakerSetting.setCurrentSpeaker(speaker)
  eventBus.fire(new UpdateAISpeakerEvent(speaker))
}

/** Saves a change of the user's own voice. None is public while its owner reads that it is private. */
function saveSpeaker(
  speaker: AISpeaker,
  fields: Partial<AISpeaker>,
  send: () => ReturnType<typeof HttpApi.editSpeakerName>,
) {
  const { speakerId } = speaker
  const ask = () => HttpApi.getSpeaker(addressOf(speaker))
  const held = whatHolds(speakerChanges, speakerId, ask, reply => {
    tell(reply.speaker)
    const { name, isPublic } = reply.speaker
    return { name, isPublic }
  })
  return speakerChanges.save(speakerId, fields, send, held)
}

export class EditAISpeakerNamePageState extends TextEditorState<{ speaker: AISpeaker }, AISpeaker> {
  protected get initialText() {
    return this.args.speaker.name
  }

  async finish() {
    if (!this.text) return
    const address = addressOf(this.args.speaker)
    const name = this.text.trim()
    const request = () => HttpApi.editSpeakerName({ ...address, name })
    await this.send(
      () => saveSpeaker(this.args.speaker, { name }, request),
      ({ speaker }) => {
        tell(speaker)
        return speaker
      },
    )
  }
}

export class EditAISpeakerPermissionPageState extends EditorState<{ speaker: AISpeaker }, AISpeaker> {
  @state accessor isPublic = false
  /** After a try that failed, nobody knows which of the two holds. */
  #hasTried = false

  override initState() {
    this.isPublic = this.args.speaker.isPublic
  }

  async finish() {
    const { isPublic } = this
    const { speaker } = this.args
    if (isPublic === speaker.isPublic && !this.#hasTried) return
    this.#hasTried = true
    const request = () => HttpApi.setSpeakerIsPublic({ ...addressOf(speaker), isPublic })
    await this.send(
      () => saveSpeaker(speaker, { isPublic }, request),
      ({ speaker }) => speaker,
    )
  }
}
