import type { SpeechVoice } from '../../../channel/speech'
import { PrefsPlayerSetting } from '../../../manager/settings/prefs_player_setting'
import { TtsManager } from '../../../manager/sound/tts_manager'
import { PageState } from '../../../navigation/page_state'
import { showWheelSheet } from './sheets'

/** A row whose value is chosen on a wheel. */
export interface WheelRow {
  title: string
  choices: number[]
  label: (value: number) => string
  read: () => number
  write: (value: number) => void
}

/** As short as it can be, but with one decimal at least: 1.0, 0.75. */
const decimal = (value: number) => (Number.isInteger(value) ? value.toFixed(1) : String(value))

/** The speech engine's rate for a normal pace. */
const normalRate = 0.5

export const imageSecondsRow: WheelRow = {
  title: '单张图片播放时长',
  choices: Array.from({ length: 15 }, (_, index) => index + 1),
  label: seconds => `${seconds}秒`,
  read: () => PrefsPlayerSetting.imagePlaySeconds,
  write: PrefsPlayerSetting.updateImagePlaySeconds,
}

export const rateRow: WheelRow = {
  title: '朗读倍速',
  choices: [0.5, 0.75, 1, 1.25, 1.5, 2],
  label: times => `${decimal(times)}倍`,
  read: () => PrefsPlayerSetting.ttsSpeechRate / normalRate,
  write: times => PrefsPlayerSetting.updateSpeechRate(times * normalRate),
}

export const pitchRow: WheelRow = {
  title: '朗读语调',
  choices: [0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0.9, 1],
  label: decimal,
  read: () => PrefsPlayerSetting.ttsPitch,
  write: PrefsPlayerSetting.updatePitch,
}

/** It keeps no values: the players read the same ones that it shows. */
export class PlayerSettingPageState extends PageState {
  /** A phone may name its voices only some time after the app has started. */
  override initState() {
    void PrefsPlayerSetting.syncTtsSetting().then(() => this.redraw())
  }

  setMuted(isMuted: boolean) {
    PrefsPlayerSetting.updateVolumeOffWhenPlay(isMuted)
    this.redraw()
  }

  async choose({ title, choices, label, read, write }: WheelRow) {
    const index = await showWheelSheet({ title, labels: choices.map(label), index: choices.indexOf(read()) })
    if (index === undefined) return
    write(choices[index]!)
    this.redraw()
  }

  async selectVoice(voice: SpeechVoice, index: number) {
    PrefsPlayerSetting.updateCurrentVoice(voice)
    this.redraw()
    TtsManager.stopAll()
    await TtsManager.startTextToSpeech(`selectVoiceId${index}`, '我来为你朗读')
  }
}
