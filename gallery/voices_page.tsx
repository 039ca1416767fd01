import { useState } from 'preact/hooks'
import { Audio } from '../src/model/audio'
import { OSSPutType } from '../src/model/enum/enums'
import { Language } from '../src/model/enum/named_enums'
import { configuration } from '../src/utils/configuration'
import { DirectoryInfo } from '../src/utils/directory_info'
import { showToast } from '../src/utils/message'
import { AudioChatControl, AudioChatItem } from '../src/widget/audio/audio_chat_control'
import { AudioIconPainter } from '../src/widget/audio/audio_icon_painter'
import { AudioSeekBarChatControl } from '../src/widget/audio/audio_seek_bar_chat_control'
import { AudioWaveControl, AudioWavePainter } from '../src/widget/audio/audio_wave_control'
import styles from '../src/widget/audio/send_audio.module.css'
import { SendAudioButton } from '../src/widget/audio/send_audio_button'
import { SendAudioPainter } from '../src/widget/audio/send_audio_painter'
import type { SendAudioConfig } from '../src/widget/audio/send_audio_state'
import { MessageOverlay } from '../src/widget/messages/message_overlay'
import { Phone, Row, Shown } from './phone'
import { medias, server } from './sandbox_phone'

const voices = medias.flatMap(({ audio }) => audio ?? []).sort((one, other) => one.duration - other.duration)
const song = voices.find(({ duration }) => duration === 12_000_000) ?? voices[0]!

/** A voice whose file the sandbox refuses to give. */
async function refused(name: string, httpStatus: number) {
  const path = `/d/gallery/${name}-${Date.now()}`
  await server.reply({ path, times: 1000, httpStatus })
  return { name, audio: Audio.of({ audioPath: configuration.apiOrigin + path, duration: 5_000_000 }) }
}
const troubled = await Promise.all([
  refused('expired', 403),
  refused('missing', 404),
  refused('refused', 500),
])
await server.reply({ path: `/${song.audioPath}`, delayMs: 3000 })

const green = ['#d7ff24', '#cffc41', '#cffc41']
const bubble = {
  isSender: false,
  colors: green,
  borderRadius: '5px 20px 20px',
  playable: true,
  isGenerating: false,
  isTimeout: false,
  isFailed: false,
}
const noVoice = Audio.of({ asrContent: '你好（笑），很高兴认识你。' })

const look = {
  tip: '松开发送  上滑取消',
  colors: ['#d7ff24', '#cffc41', '#cffc41'] as [string, string, string],
  loadingColor: '#d7ff24',
}
const idle: SendAudioConfig = {
  isRecording: true,
  isHearing: true,
  isStopping: false,
  isRecognising: false,
  time: 0,
  volume: 0,
  bars: Array.from({ length: 25 }, (_, index) => Math.sin((index * Math.PI) / 6 - Math.PI / 2) + 1.5),
}
const recordings: Partial<SendAudioConfig>[] = [
  {},
  { time: 7_000_000, volume: 75 },
  { time: 12_500_000, volume: 75 },
  { time: 15_000_000, isStopping: true, isRecognising: true },
  { time: 2_000_000, isStopping: true },
  { time: 0, isHearing: false },
]

function Recorder() {
  const [voice, setVoice] = useState<Audio>()
  const [isRecording, setRecording] = useState(false)
  return (
    <div style="display: grid; justify-items: center">
      <SendAudioButton
        {...look}
        path={`${DirectoryInfo.normalChatPath}/pcm`}
        ossPutType={OSSPutType.ChatWithAudio}
        language={Language.ZH}
        enabled
        minDuration={1_000_000}
        maxDuration={15_000_000}
        onResult={(_asrRequestId, audio) => setVoice(audio)}
        onRecording={setRecording}
        onTooShort={() => showToast('说话时间太短')}
      />
      <output>{isRecording ? 'recording' : 'idle'}</output>
      {voice && <AudioChatItem {...bubble} isSender audioId="recorded" audio={voice} />}
    </div>
  )
}

export default () => (
  <>
    <Phone>
      <Shown name="AudioChatControl: own, others’, all as wide">
        <Row>
          {voices.map((audio, index) => (
            <AudioChatControl
              key={audio.id}
              audioId={`${audio.id}pill`}
              audio={audio}
              isSender={index % 2 === 0}
              colors={green}
              widthByDuration
              onLongPress={() => showToast(`long press on ${audio.duration}`)}
            />
          ))}
          <AudioChatControl audioId="fixed" audio={song} isSender colors={green} widthByDuration={false} />
        </Row>
      </Shown>
      <Shown name="expired, missing, refused">
        <Row>
          {troubled.map(({ name, audio }) => (
            <AudioChatControl
              key={name}
              audioId={name}
              audio={audio}
              isSender={false}
              colors={green}
              widthByDuration
              borderRadius="20px 5px 20px 20px"
            />
          ))}
        </Row>
      </Shown>
      <Shown name="AudioChatItem: a voice, being made, too late, failed">
        <Row>
          <AudioChatItem {...bubble} audioId="item" audio={voices[0]!} />
          <AudioChatItem {...bubble} audioId="making" audio={noVoice} isGenerating playable={false} />
          <AudioChatItem {...bubble} audioId="late" audio={noVoice} isTimeout isSender playable={false} />
          <AudioChatItem {...bubble} audioId="failed" audio={noVoice} isFailed playable={false} />
        </Row>
      </Shown>
      <Shown name="AudioSeekBarChatControl: a voice, a text that has to be spoken first">
        <Row>
          <AudioSeekBarChatControl audioId="seek" audio={song} text="" />
          <AudioSeekBarChatControl
            audioId="spoken"
            audio={Audio.of({
              audioPath: `${DirectoryInfo.localDirectory}/tts/spoken.wav`,
              duration: 4_000_000,
            })}
            text="你好，今天天气真不错，我们出去走走吧。"
            borderRadius="5px 20px 20px"
          />
        </Row>
      </Shown>
      <Shown name="AudioWaveControl; AudioWavePainter without outlines">
        <div style="margin: 8px">
          <AudioWaveControl audioId="wave" audio={song} />
          <AudioWavePainter
            waveData={[0, 1, 2, 3, 4, 5, 4, 3, 2, 1, 0]}
            progress={0.5}
            playedColor="#f82045"
            unplayedColor="transparent"
            height={20}
            strokeWidth={2}
            spacing={4}
          />
        </div>
      </Shown>
      <Shown name="AudioIconPainter: still, playing">
        <Row>
          <AudioIconPainter color="#000" width={18} />
          <AudioIconPainter color="#000" width={18} isPlaying />
          <AudioIconPainter color="#c4f516" width={40} />
          <AudioIconPainter color="#c4f516" width={40} isPlaying />
        </Row>
      </Shown>
      <Shown name="SendAudioButton">
        <Recorder />
      </Shown>
      {recordings.map((config, index) => (
        <div
          key={index}
          style="position: relative; height: 200px; overflow: hidden; background: #00000080; container-type: inline-size"
        >
          <div class={styles.origin} style="--x: calc(50% - 22px); --y: 130px">
            <SendAudioPainter {...look} config={{ ...idle, ...config }} maxDuration={15_000_000} />
          </div>
        </div>
      ))}
    </Phone>
    <MessageOverlay />
  </>
)
