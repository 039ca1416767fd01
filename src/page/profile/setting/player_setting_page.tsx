import { PrefsPlayerSetting } from '../../../manager/settings/prefs_player_setting'
import { TtsManager } from '../../../manager/sound/tts_manager'
import { page } from '../../../navigation/page_state'
import { Glyph } from '../../../widget/icons/glyph'
import { SubItem, SubSwitchAction } from '../../../widget/setting_rows'
import {
  imageSecondsRow,
  pitchRow,
  PlayerSettingPageState,
  rateRow,
  type WheelRow,
} from './player_setting_page_state'
import styles from './setting.module.css'
import { Card, SettingFrame } from './setting_frame'

/** How the hands-free players play, and in which voice they read. */
export const PlayerSettingPage = page(PlayerSettingPageState, ({ state }) => {
  const { voices, currentVoice, volumeOffWhenPlay } = PrefsPlayerSetting
  const wheelRow = (row: WheelRow) => (
    <SubItem title={row.title} subText={row.label(row.read())} onTap={() => void state.choose(row)} />
  )
  return (
    <SettingFrame state={state} title="播放设置">
      <Card>
        <SubSwitchAction
          title="默认开启静音播放"
          value={volumeOffWhenPlay}
          onChange={isMuted => state.setMuted(isMuted)}
        />
        {wheelRow(imageSecondsRow)}
      </Card>
      <Card>
        {wheelRow(rateRow)}
        {wheelRow(pitchRow)}
      </Card>
      <h2 class={styles.heading}>朗读声音</h2>
      <div role="radiogroup" aria-label="朗读声音">
        <Card>
          {voices.map((voice, index) => (
            <button
              key={index}
              class={styles.voice}
              role="radio"
              aria-checked={voice === currentVoice}
              onClick={() => void state.selectVoice(voice, index)}
            >
              {TtsManager.localeNames.get(voice.locale)}
              <small>声音{index + 1}</small>
              {voice === currentVoice && <Glyph name="done" size={24} />}
            </button>
          ))}
        </Card>
      </div>
    </SettingFrame>
  )
})
