import { silently } from '../../answers/look_up'
import { addressOf } from '../../manager/settings/prefs_ai_speaker_setting'
import { account } from '../../model/account'
import type { AISpeaker } from '../../model/ai_speaker'
import type { Audio } from '../../model/audio'
import { page, PageState, state } from '../../navigation/page_state'
import { HttpApi } from '../../net/http_api'
import type { AISpeakerResponse } from '../../net/response/speaker_responses'
import { audioTime } from '../../utils/duration_labels'
import { AudioIconPainter } from '../../widget/audio/audio_icon_painter'
import { voiceWidth } from '../../widget/audio/voice_look'
import { Header } from '../../widget/avatars/header'
import { CardFooter } from '../../widget/cards/card_marks'
import { ShareCard } from '../../widget/cards/share_card'
import { PhraseChip } from '../../widget/chat/ai_speaker_audios_selector'
import styles from './ai_speaker_share_page.module.css'

const phrasesOnCard = 8

class AISpeakerSharePageState extends PageState<{ speaker: AISpeaker }> {
  @state accessor phrases: Audio[] = []
  @state accessor url = ''

  override initState() {
    const { speaker } = this.args
    this.phrases = speaker.phrases
    void this.loadSpeakerShareUrl()
    if (!speaker.audioList.length) void this.loadAISpeaker()
  }

  loadSpeakerShareUrl() {
    const address = addressOf(this.args.speaker)
    return this.learn(HttpApi.speakerShareUrl, address, ({ url }) => (this.url = url), silently)
  }

  loadAISpeaker() {
    const take = ({ speaker }: AISpeakerResponse) => (this.phrases = speaker.phrases)
    return this.learn(HttpApi.getSpeaker, addressOf(this.args.speaker), take, silently)
  }
}

const Owner = () => (
  <div class={styles.owner}>
    <Header avatar={account.loginUser?.avatarThumbnail ?? ''} size={45} borderWidth={2} />
    <p>
      {account.loginUser?.name}
      <small>的专属AI语音机器人</small>
    </p>
  </div>
)

function Voice({ speaker: { name, sampleAudio } }: { speaker: AISpeaker }) {
  const seconds = audioTime(sampleAudio.duration)
  return (
    <>
      <div class={styles.voice}>
        <img src="/images/ic_robot_header.png" alt="" />
        <h2>{name}</h2>
      </div>
      <div class={styles.bubble} style={{ width: `${voiceWidth(seconds)}px` }}>
        <AudioIconPainter color="#000" width={18} />
        {seconds}"
      </div>
      <div class={styles.transcript}>
        <p>{sampleAudio.asrContent}</p>
      </div>
    </>
  )
}

const Phrases = ({ phrases }: { phrases: Audio[] }) => (
  <div class={styles.phrases}>
    {phrases.slice(0, phrasesOnCard).map(phrase => (
      <PhraseChip key={phrase.id} phrase={phrase} />
    ))}
    <p class={styles.fade}>
      <span>还有40+AI机器人常用语</span>
    </p>
  </div>
)

/** The card by which others find one of the user's voices. */
export const AISpeakerSharePage = page(AISpeakerSharePageState, ({ state }) => (
  <ShareCard title="分享AI语音机器人" width={320} onBack={() => state.pop()}>
    <Owner />
    <Voice speaker={state.args.speaker} />
    <Phrases phrases={state.phrases} />
    <CardFooter caption="扫码查看AI语音机器人" url={state.url} />
  </ShareCard>
))
