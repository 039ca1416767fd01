import { getZhVoices, type SpeechVoice } from '../../channel/speech'
import { PreferenceData } from '../../utils/preferences'
import { withStoredFields } from '../../utils/stored_fields'

const { ttsVoiceName, ttsSpeechRate, ttsPitch, imagePlaySeconds, volumeOffWhenPlay } = PreferenceData

const nameOf = ({ name, locale }: SpeechVoice) => name + locale

let isLoaded = false
let syncing: Promise<void> | undefined

/** How texts are read aloud and how the players play. Stays on this phone. */
export const PrefsPlayerSetting = withStoredFields(
  { ttsVoiceName, ttsSpeechRate, ttsPitch, imagePlaySeconds },
  {
    /** The phone's Chinese voices. */
    voices: [] as SpeechVoice[],

    /** The chosen voice; without a choice, or when it is no longer installed, the best there is. */
    get currentVoice(): SpeechVoice | undefined {
      const wanted = ttsVoiceName.getValue()
      const { voices } = PrefsPlayerSetting
      return voices.find(voice => (wanted ? nameOf(voice) === wanted : voice.locale === 'zh-CN')) ?? voices[0]
    },

    /** Players keep silent until it is known whether they may be heard. */
    get volumeOffWhenPlay(): boolean {
      return !isLoaded || volumeOffWhenPlay.getValue()
    },

    /** Asks the phone for its voices. Whoever calls while it does so waits for the same answer. */
    syncTtsSetting(): Promise<void> {
      isLoaded = true
      return (syncing ??= getZhVoices()
        .then(voices => void (PrefsPlayerSetting.voices = voices))
        .finally(() => (syncing = undefined)))
    },

    updateCurrentVoice: (voice: SpeechVoice) => ttsVoiceName.setVal(nameOf(voice)),
    updatePitch: (pitch: number) => ttsPitch.setVal(pitch),
    updateSpeechRate: (rate: number) => ttsSpeechRate.setVal(rate),
    updateImagePlaySeconds: (seconds: number) => imagePlaySeconds.setVal(seconds),
    updateVolumeOffWhenPlay: (isOff: boolean) => volumeOffWhenPlay.setVal(isOff),
  },
)
