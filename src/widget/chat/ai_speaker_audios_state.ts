import { silently } from '../../answers/look_up'
import { addressOf } from '../../manager/settings/prefs_ai_speaker_setting'
import { AISpeakerManager } from '../../manager/sound/ai_speaker_manager'
import type { AISpeaker } from '../../model/ai_speaker'
import type { Audio } from '../../model/audio'
import { PageState, state } from '../../navigation/page_state'
import { HttpApi } from '../../net/http_api'
import type { AISpeakerResponse } from '../../net/response/speaker_responses'

/** The phrases of an AI voice: those that were loaded before at once, then what the server has now. */
export class AISpeakerAudiosState extends PageState<{ speaker: AISpeaker }> {
  @state accessor phrases: Audio[] = []

  override initState() {
    this.phrases = AISpeakerManager.speakers.get(this.args.speaker.speakerId)?.phrases ?? []
    void this.loadAISpeaker()
  }

  loadAISpeaker() {
    const take = ({ speakerIfAny: speaker }: AISpeakerResponse) => {
      if (speaker) AISpeakerManager.setSpeaker(speaker)
      this.phrases = speaker?.phrases ?? []
    }
    return this.learn(HttpApi.getSpeaker, addressOf(this.args.speaker), take, silently)
  }
}
