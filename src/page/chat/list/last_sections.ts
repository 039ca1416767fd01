import { AIActor, UserAIActorSession } from '../../../model/ai_actor'
import { AISpeaker } from '../../../model/ai_speaker'
import { AIStandInSetting } from '../../../model/ai_stand_in'
import { JsonRecord, listOf, optional, record } from '../../../model/json'
import { SimpleUser } from '../../../model/user'
import { PreferenceData } from '../../../utils/preferences'

/** What stands above the conversations. At a start it is what stood there last, or they would move when the replies come. */
export class LastSections extends JsonRecord {
  recommendUsers: SimpleUser[] = []
  aiStandInUsers: SimpleUser[] = []
  actors: AIActor[] = []
  actorSessions: UserAIActorSession[] = []
  latestSpeakers: AISpeaker[] = []
  settings: AIStandInSetting | undefined = undefined

  static override fields = this.table<LastSections>({
    recommendUsers: listOf(record(SimpleUser)),
    aiStandInUsers: listOf(record(SimpleUser)),
    actors: listOf(record(AIActor)),
    actorSessions: listOf(record(UserAIActorSession)),
    latestSpeakers: listOf(record(AISpeaker)),
    settings: optional(AIStandInSetting),
  })

  static read(): LastSections {
    try {
      return LastSections.fromJson(JSON.parse(PreferenceData.aiSections.getValue()))
    } catch {
      // Another version of the app may have written them.
      return new LastSections()
    }
  }

  static keep(shown: Omit<LastSections, 'toJson'>) {
    const { recommendUsers, aiStandInUsers, actors, actorSessions, latestSpeakers, settings } = shown
    const lists = { recommendUsers, aiStandInUsers, actors, actorSessions, latestSpeakers }
    PreferenceData.aiSections.setVal(JSON.stringify(LastSections.of({ ...lists, settings })))
  }
}
