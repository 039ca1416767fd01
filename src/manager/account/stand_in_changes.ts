import { whatHolds } from '../../answers/look_up'
import { OwnChanges } from '../../answers/own_changes'
import { eventBus } from '../../eventbus/event_bus'
import {
  EditAIStandInEvent,
  ResetAIStandInSettingDescAudioResultEvent,
  SetAIStandInSettingsResultEvent,
} from '../../eventbus/events'
import type { AIStandInSetting } from '../../model/ai_stand_in'
import { stopwatch } from '../../model/time'
import { HttpApi } from '../../net/http_api'
import { longestLag } from '../../utils/deadline'

export const standInChanges = new OwnChanges<AIStandInSetting>((id, fields) =>
  [id, ...Object.keys(fields)].join(),
)

/** For what the server has made of the user's stand-in: every screen shows it. */
function noteStandIn(id: string, fields: Partial<AIStandInSetting>) {
  standInChanges.note(id, fields)
  eventBus.fire(new EditAIStandInEvent())
}

/** Which fields a reply has told of, and how many milliseconds ago. */
const replied = new Map<string, () => number>()

/**
 * What a pushed result tells. It may have been overtaken by the reply to a later change, which knows better; only a new
 * picture is told of by nobody else.
 */
const newsIn = (settings: AIStandInSetting): Partial<AIStandInSetting> =>
  Object.fromEntries(
    Object.entries(settings).filter(
      ([key]) => key === 'images' || (replied.get(key)?.() ?? Infinity) > longestLag,
    ),
  )

/** Saves a change of the user's stand-in, which is shown at once, and then as the server has made it by its reply. */
export async function changeStandIn<
  Fields extends Partial<AIStandInSetting>,
  Answer extends { code?: number; settings?: AIStandInSetting } | undefined,
>(id: string, fields: Fields, send: () => Promise<Answer>): Promise<Answer | undefined> {
  const keys = Object.keys(fields) as (keyof AIStandInSetting)[]
  const changedIn = (settings: AIStandInSetting) => Object.fromEntries(keys.map(key => [key, settings[key]]))
  const ask = () => HttpApi.getAIStandInSettingDetail()
  const held = whatHolds(standInChanges, id, ask, ({ settings }) => {
    eventBus.fire(new EditAIStandInEvent())
    return changedIn(settings)
  })
  const answer = await standInChanges.save(id, fields, send, held)
  if (answer?.settings) {
    for (const key of keys) replied.set(key, stopwatch())
    noteStandIn(id, changedIn(answer.settings))
  }
  return answer
}

/**
 * As `changeStandIn`, for a change that is a long job: it is shown until that is over. What the job has made is noted as
 * the result of any job is. Gives its result, if it went well.
 */
export async function changeByJob<Result>(
  id: string,
  fields: Partial<AIStandInSetting>,
  run: () => Promise<Result>,
): Promise<Result | undefined> {
  let result: Result | undefined
  await standInChanges.save(id, fields, async () => {
    result = await run()
    return undefined
  })
  return result
}

/** The stand-in whose opening line is being written: the result doesn't name it. */
let spokenFor = ''

/** Has the server write a new opening line for the user's stand-in. */
export function renewOpeningLine(id: string) {
  spokenFor = id
  return HttpApi.resetStandInSettingDescAudio()
}

// The results of long jobs count whether or not the screen that began them is still there, or still waits.
eventBus.on(SetAIStandInSettingsResultEvent, ({ result: { error, settings } }) => {
  if (settings && !error) noteStandIn(settings.id, newsIn(settings))
  else if (!error) eventBus.fire(new EditAIStandInEvent())
})
eventBus.on(ResetAIStandInSettingDescAudioResultEvent, ({ result: { error, descAudio } }) => {
  if (descAudio && !error) noteStandIn(spokenFor, { descAudio })
})
