import { useEffect, useState } from 'preact/hooks'
import { eventBus } from '../src/eventbus/event_bus'
import { HttpUrlErrorEvent, VideoStateChangeEvent } from '../src/eventbus/events'
import { VideoConfig } from '../src/manager/sound/video_config'
import { Video } from '../src/model/video'
import { PlayerViewController } from '../src/platform_view/player_view'
import { TextButton } from '../src/widget/bars'
import { useEvent, useRedraw } from '../src/widget/use_event'
import { VideoPlayerView } from '../src/widget/video/video_player_view'
import { Phone, Row, Shown } from './phone'
import { medias } from './sandbox_phone'

const videos = medias.flatMap(({ video }) => (video ? [video] : []))
const missing = Video.of({ id: 'missing', videoPath: 'd/nobody/video.mp4', width: 0, height: 0 })

function Player({ vid, video }: { vid: string; video: Video }) {
  const redraw = useRedraw()
  const [errors, setErrors] = useState('')
  const [controller] = useState(
    () =>
      new PlayerViewController(
        () => eventBus.fire(new VideoStateChangeEvent(vid, true)),
        () => redraw(),
        { vid, onPlayError: () => setErrors(text => `${text} playError`) },
      ),
  )
  useEvent(HttpUrlErrorEvent, ({ response, url }) => {
    if (url === video.videoPath) setErrors(`${response.code} ${response.msg}`)
  })
  useEffect(() => () => VideoConfig.pause(), [])
  const { isPlaying, isVolumeOff, playbackState, currentPosition, duration } = controller
  return (
    <div>
      <div style="width: 160px; height: 200px; background: #000">
        <VideoPlayerView vid={vid} video={video} isRepeat={false} position={0} controller={controller} />
      </div>
      <div style="width: 160px; font-size: 11px">
        {isPlaying ? 'playing' : 'paused'} {isVolumeOff ? 'muted' : 'loud'} {playbackState}{' '}
        {(currentPosition / 1e6).toFixed(1)}/{(duration / 1e6).toFixed(1)} {errors}
        <TextButton text="播放" onTap={() => VideoConfig.play(vid)} />
        <TextButton text="暂停" onTap={() => VideoConfig.pause()} />
        <TextButton text="声音" onTap={() => VideoConfig.volumeOffVideo(!isVolumeOff)} />
        <TextButton text="开头" onTap={() => void controller.seekTo(0)} />
      </div>
    </div>
  )
}

export default () => (
  <Phone>
    <Shown name="VideoPlayerView: one plays at a time; one is missing">
      <Row>
        {videos.slice(0, 2).map(video => (
          <Player key={video.id} vid={video.id} video={video} />
        ))}
        <Player vid="missing" video={missing} />
      </Row>
    </Shown>
  </Phone>
)
