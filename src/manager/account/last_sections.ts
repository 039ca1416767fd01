import { AIActor, UserAIActorSession } from '../../model/ai_actor'
import { AISpeaker } from '../../model/ai_speaker'
import { AIStandInSetting } from '../../model/ai_stand_in'
import { flag, JsonRecord, listOf, optional, record } from '../../model/json'
import { SimpleUser } from '../../model/user'
import { PreferenceData } from '../../utils/preferences'

/**
 * What stands above the conversations, and of it the user's own stand-in also in the 我 tab. At a start it is what stood
 * there last, or what is below would move when the replies come.
 */
export class LastSections extends JsonRecord {
  recommendUsers: SimpleUser[] = []
  aiStandInUsers: SimpleUser[] = []
  actors: AIActor[] = []
  actorSessions: UserAIActorSession[] = []
  latestSpeakers: AISpeaker[] = []
  settings: AIStandInSetting | undefined = undefined
  /** Whether the user has a stand-in, once the server has told. */
  hasStandIn: boolean | undefined = undefined

  static override fields = this.table<LastSections>({
    recommendUsers: listOf(record(SimpleUser)),
    aiStandInUsers: listOf(record(SimpleUser)),
    actors: listOf(record(AIActor)),
    actorSessions: listOf(record(UserAIActorSession)),
    latestSpeakers: listOf(record(AISpeaker)),
    settings: optional(AIStandInSetting),
    hasStandIn: { ...flag(), absent: () => undefined },
  })

  /** Nothing is known since the sign-in. */
  static get areMissing(): boolean {
    return PreferenceData.aiSections.getValue() === PreferenceData.aiSections.defaultValue
  }

  static read(): LastSections {
    try {
      const last = LastSections.fromJson(JSON.parse(PreferenceData.aiSections.getValue()))
      // An earlier version of the app kept only the settings.
      if (last.settings) last.hasStandIn = true
      return last
    } catch {
      // Another version of the app may have written them.
      return new LastSections()
    }
  }

  static keep(shown: Omit<LastSections, 'toJson'>) {
    const { recommendUsers, aiStandInUsers, actors, actorSessions, latestSpeakers } = shown
    const lists = { recommendUsers, aiStandInUsers, actors, actorSessions, latestSpeakers }
    const { settings, hasStandIn } = shown
    PreferenceData.aiSections.setVal(JSON.stringify(LastSections.of({ ...lists, settings, hasStandIn })))
  }
}
