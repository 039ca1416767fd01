import { eventBus } from '../eventbus/event_bus'
import { EditAIStandInEvent } from '../eventbus/events'
import type { AIStandInSetting } from '../model/ai_stand_in'
import { OwnChanges } from '../utils/own_changes'

export const standInChanges = new OwnChanges<AIStandInSetting>()

/** For what the server has made of the user's stand-in: every screen shows it. */
export function noteStandIn(id: string, fields: Partial<AIStandInSetting>) {
  standInChanges.note(id, fields)
  eventBus.fire(new EditAIStandInEvent())
}

/** Saves a change of the user's stand-in, which is shown at once, and then as the server has made it. */
export async function changeStandIn<
  Fields extends Partial<AIStandInSetting>,
  Answer extends { code?: number; error?: string; settings?: AIStandInSetting } | undefined,
>(id: string, fields: Fields, send: () => Promise<Answer>): Promise<Answer | undefined> {
  const answer = await standInChanges.save(id, fields, send)
  const settings = answer?.settings
  if (settings) {
    const keys = Object.keys(fields) as (keyof AIStandInSetting)[]
    noteStandIn(id, Object.fromEntries(keys.map(key => [key, settings[key]])))
  }
  return answer
}
