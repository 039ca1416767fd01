import { Synchronisation } from '../cache/synchronisation'
import { type Cancel, eventBus } from '../eventbus/event_bus'
import { ChangeSpeakerEvent, UseSpeakerInitResultEvent } from '../eventbus/events'
import { account } from '../model/account'
import { AISpeaker } from '../model/ai_speaker'
import { HttpApi } from '../net/http_api'
import { showToast } from './message'
import { OwnChanges } from './own_changes'
import { PreferenceData } from './preferences'
import { Turns } from './turns'

/** What a request names an AI voice by. */
export const addressOf = ({ modelType, modelId, speakerId }: AISpeaker) => ({ modelType, modelId, speakerId })

/** Of the user's own voices. */
export const speakerChanges = new OwnChanges<AISpeaker>()

const sync = new Synchronisation({
  flag: PreferenceData.isAISpeakerSettingSync,
  async fetch(isCurrent) {
    const reply = await HttpApi.inUseSpeaker()
    if (reply.code !== 0 || !isCurrent()) return false
    const { speaker } = reply
    if (speaker) PrefsAISpeakerSetting.setCurrentSpeaker(speaker)
    return speaker !== undefined
  },
})

/** The voice in use beside its stored form. The latter decides: it goes with the user at sign-out. */
let current: { json: string; speaker?: AISpeaker } = { json: '' }

/** A voice that the server is waking; the result arrives by push. */
let pending: { initRequestId: string; speaker: AISpeaker; isCurrent: () => boolean } | undefined

/** The last result that nobody waited for: it may have overtaken the reply that names it. */
let earlyResult: UseSpeakerInitResultEvent | undefined

/** The voice that is chosen last is the last to be asked for, however slow the replies are. */
const switches = new Turns()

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

  /** Takes a voice that is ready. */
  switchAISpeaker(speaker: AISpeaker) {
    const isCurrent = account.watch()
    return switches.take(async () => {
      if (!isCurrent()) return undefined
      const reply = await HttpApi.switchSpeaker(addressOf(speaker))
      if (reply.code === 0) change(speaker)
      else showToast(reply.msg)
      return reply
    })
  },

  /** Takes a voice that the server may have to wake first. Ends when it is awake or the user waits no longer. */
  async useAISpeaker(speaker: AISpeaker) {
    const isCurrent = account.watch()
    const reply = await HttpApi.useSpeaker(addressOf(speaker))
    if (reply.code !== 0) {
      showToast(reply.msg)
      return reply
    }
    const { initRequestId } = reply
    pending = initRequestId ? { initRequestId, speaker, isCurrent } : undefined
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

function change(speaker: AISpeaker) {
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
  const { speaker } = pending
  pending = undefined
  if (error) return showToast(error)
  PrefsAISpeakerSetting.wokenSpeakerId = speaker.speakerId
  change(speaker)
})
