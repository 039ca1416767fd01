import { OwnChanges } from '../../answers/own_changes'
import { Synchronisation } from '../../answers/synchronisation'
import { type Cancel, eventBus } from '../../eventbus/event_bus'
import { ChangeSpeakerEvent, UseSpeakerInitResultEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { AISpeaker } from '../../model/ai_speaker'
import { HttpApi } from '../../net/http_api'
import type { Reply } from '../../net/http_api/endpoint'
import { FailureCode, isUnsure } from '../../net/response/failure_code'
import { showToast } from '../../utils/message'
import { PreferenceData } from '../../utils/preferences'
import { TurnsByKey } from '../../utils/turns'

/** What a request names an AI voice by. */
export const addressOf = ({ modelType, modelId, speakerId }: AISpeaker) => ({ modelType, modelId, speakerId })

/** Of the user's own voices. */
export const speakerChanges = new OwnChanges<AISpeaker>()

const sync = new Synchronisation({
  flag: PreferenceData.isAISpeakerSettingSync,
  async fetch(isCurrent) {
    const { mark } = speakerChanges
    const reply = await HttpApi.inUseSpeaker()
    if (reply.code !== 0 || !isCurrent()) return false
    if (!reply.speaker) return undefined
    // The user may have renamed it meanwhile.
    const speaker = speakerChanges.applyTo(reply.speaker, mark)
    const isOther = speaker.speakerId !== PrefsAISpeakerSetting.currentSpeaker?.speakerId
    PrefsAISpeakerSetting.setCurrentSpeaker(speaker)
    if (isOther) eventBus.fire(new ChangeSpeakerEvent(speaker))
    return true
  },
})

/** The voice in use beside its stored form. The latter decides: it goes with the user at sign-out. */
let current: { json: string; speaker?: AISpeaker } = { json: '' }

/** What the user has taken, as it was then: meanwhile he may rename it. */
interface Choice {
  speaker: AISpeaker
  mark: number
}
const choiceOf = (speaker: AISpeaker): Choice => ({ speaker, mark: speakerChanges.mark })

/** A voice that the server is waking; the result arrives by push. */
let pending: { initRequestId: string; choice: Choice; isCurrent: () => boolean } | undefined

/** The last result that nobody waited for: it may have overtaken the reply that names it. */
let earlyResult: UseSpeakerInitResultEvent | undefined

/** By user: the voice that is chosen last is the last to be asked for, however slow the replies are. */
const turns = new TurnsByKey()

/** The server won't ever speak in such a voice for this user: it was deleted, is private now, or its owner has left. */
const isGone = (code: number) =>
  [
    FailureCode.SpeakerDeleted,
    FailureCode.SpeakerForbidden,
    FailureCode.SpeakerRemoved,
    FailureCode.AccountClosed,
  ].includes(code)

/** Asks for another voice, and says why there is none. Gives nothing if the user has signed out meanwhile. */
function choose<View>(
  speaker: AISpeaker,
  request: (address: ReturnType<typeof addressOf>) => Promise<Reply<View>>,
): Promise<Reply<View> | undefined> {
  const isCurrent = account.watch()
  return turns.take(account.loginUserId, async () => {
    const reply = isCurrent() ? await request(addressOf(speaker)) : undefined
    if (!reply || !isCurrent()) return undefined
    if (reply.code !== 0) {
      showToast(reply.msg)
      PrefsAISpeakerSetting.noteRefusal(speaker, reply.code)
    }
    // The server uses what it was asked for last, also when an earlier voice wakes only now.
    if (reply.code === 0 || isUnsure(reply)) pending = undefined
    // Either voice may be in use now.
    if (isUnsure(reply)) void sync.runAnew()
    return reply
  })
}

/** The AI voice in which the user's texts are spoken. */
export const PrefsAISpeakerSetting = {
  /**
   * Shows that a voice is being woken, and ends when that has closed. Set by the app's root, since only it opens
   * dialogs from outside a screen.
   */
  openWakeUpDialog: async (_speakerId: string): Promise<void> => {},

  /** The voice that was last asked for, once it is awake: it can be faster than its dialog. */
  wokenSpeakerId: '',

  get currentSpeaker(): AISpeaker | undefined {
    const json = PreferenceData.aiSpeaker.getValue()
    if (json !== current.json)
      current = { json, speaker: json ? AISpeaker.fromJson(JSON.parse(json)) : undefined }
    return current.speaker
  },

  get isSyncing() {
    return sync.isRunning
  },
  syncAISpeakerSetting: () => sync.run(),

  setCurrentSpeaker(speaker: AISpeaker) {
    current = { json: JSON.stringify(speaker.toJson()), speaker }
    PreferenceData.aiSpeaker.setVal(current.json)
  },

  /** A voice that has been deleted is in use no more. */
  forgetSpeaker({ speakerId }: AISpeaker) {
    if (PrefsAISpeakerSetting.currentSpeaker?.speakerId === speakerId) PreferenceData.aiSpeaker.setVal('')
  },

  /** Whoever speaks in a voice that is gone is asked to choose another. */
  noteRefusal(speaker: AISpeaker, code: number) {
    if (isGone(code)) PrefsAISpeakerSetting.forgetSpeaker(speaker)
  },

  /** Takes a voice that is ready. */
  async switchAISpeaker(speaker: AISpeaker) {
    const choice = choiceOf(speaker)
    const reply = await choose(speaker, HttpApi.switchSpeaker)
    if (reply?.code === 0) change(choice)
    return reply
  },

  /** Takes a voice that the server may have to wake first. Ends when it is awake or the user waits no longer. */
  async useAISpeaker(speaker: AISpeaker) {
    const isCurrent = account.watch()
    const choice = choiceOf(speaker)
    const reply = await choose(speaker, HttpApi.useSpeaker)
    if (reply?.code !== 0) return reply
    const { initRequestId } = reply
    pending = initRequestId ? { initRequestId, choice, isCurrent } : undefined
    if (!pending) return reply
    PrefsAISpeakerSetting.wokenSpeakerId = ''
    let stopListening: Cancel = () => {}
    const isChangeHeard = new Promise(heard => (stopListening = eventBus.on(ChangeSpeakerEvent, heard)))
    if (earlyResult?.result.initRequestId === initRequestId) eventBus.fire(earlyResult)
    await PrefsAISpeakerSetting.openWakeUpDialog(speaker.speakerId)
    // A dialog that finds the voice awake closes at once. A caller who went on now would miss the change of voice.
    if (PrefsAISpeakerSetting.wokenSpeakerId === speaker.speakerId) await isChangeHeard
    stopListening()
    return reply
  },
}

function change(choice: Choice) {
  const speaker = speakerChanges.applyTo(choice.speaker, choice.mark)
  sync.noteChange()
  PrefsAISpeakerSetting.setCurrentSpeaker(speaker)
  eventBus.fire(new ChangeSpeakerEvent(speaker))
}

eventBus.on(UseSpeakerInitResultEvent, event => {
  const { initRequestId, error } = event.result
  if (!pending?.isCurrent() || pending.initRequestId !== initRequestId) {
    earlyResult = event
    return
  }
  const { choice } = pending
  pending = undefined
  if (error) return showToast(error)
  PrefsAISpeakerSetting.wokenSpeakerId = choice.speaker.speakerId
  change(choice)
})
