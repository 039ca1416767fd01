import { render } from 'preact'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { installPhone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent, VideoStateChangeEvent } from '../../eventbus/events'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { VideoConfig } from '../../manager/sound/video_config'
import { Video } from '../../model/video'
import { PlayerPlatformView, PlayerViewController } from '../../platform_view/player_view'
import { VideoPlayerView } from './video_player_view'

/** The videos that play, each with "loud" or "muted". */
let playing: Map<string, string>
/** Where each player began, in milliseconds. */
let positions: number[]

interface Params {
  url: string
  position: number
}

beforeEach(() => {
  const phone = new MemoryPhone()
  installPhone(phone)
  playing = new Map()
  positions = []
  for (const method of ['play', 'stop']) phone.methods.set(`audio player ${method}`, () => {})
  const show = (_: HTMLElement, { url, position }: Params, { emit }: { emit: (event: object) => void }) => {
    positions.push(position)
    let isVolumeOff = true
    const tell = (isPlaying: boolean) => {
      if (isPlaying) playing.set(url, isVolumeOff ? 'muted' : 'loud')
      else playing.delete(url)
      const more = { playbackState: 3, isBuffering: true, currentPosition: 0, duration: 1 }
      emit({ eventType: 'info', data: { isPlaying, isVolumeOff, ...more } })
      return true
    }
    const volumeOff = (args: { volumeOff: boolean }) => {
      isVolumeOff = args.volumeOff
      return tell(playing.has(url))
    }
    const methods = { play: () => tell(true), pause: () => tell(false), volumeOff }
    return { methods, remove: () => void playing.delete(url) }
  }
  phone.views.types['quorbel/native_player'] = {
    events: 'quorbel/player_view_event_',
    load: async () => ({ show }),
  }
  document.body.innerHTML = '<div id="app"></div>'
})

afterEach(() => draw())

const controllers = new Map<string, PlayerViewController>()
function Player({ id }: { id: string }) {
  if (!controllers.has(id))
    controllers.set(
      id,
      new PlayerViewController(
        () => eventBus.fire(new VideoStateChangeEvent(id, true)),
        () => {},
      ),
    )
  // An address is played as it is.
  const video = Video.of({ videoPath: `test:${id}`, width: 4, height: 3 })
  return (
    <div style="width: 200px">
      <VideoPlayerView vid={id} video={video} isRepeat position={0} controller={controllers.get(id)!} />
    </div>
  )
}
const draw = (...ids: string[]) =>
  render(
    ids.map(id => <Player key={id} id={id} />),
    document.getElementById('app')!,
  )
const seen = () => [...playing].map(([url, sound]) => `${url} ${sound}`)

test('one video plays at a time, and never together with a voice', async () => {
  draw('a')
  await expect.poll(seen).toEqual(['test:a muted'])
  draw('a', 'b')
  await expect.poll(seen).toEqual(['test:b muted'])
  VideoConfig.volumeOffVideo(false)
  await expect.poll(seen).toEqual(['test:b loud'])
  AudioPlayerManager.play('voice', '/support/voice')
  await expect.poll(seen).toEqual(['test:b muted'])

  VideoConfig.volumeOffVideo(false)
  await expect.poll(() => AudioPlayerManager.currentAudioId).toBe('')
  VideoConfig.pause()
  await expect.poll(seen).toEqual([])
  AudioPlayerManager.play('voice', '/support/voice')
  // It has its sound on still.
  VideoConfig.play('b')
  await expect.poll(seen).toEqual(['test:b loud'])
  await expect.poll(() => AudioPlayerManager.currentAudioId).toBe('')

  VideoConfig.pause()
  await expect.poll(seen).toEqual([])
  // As the players' own buttons do it.
  eventBus.fire(new VideoStateChangeEvent('b', true))
  await expect.poll(seen).toEqual(['test:b loud'])
  AudioPlayerManager.play('voice', '/support/voice')
  await expect.poll(seen).toEqual(['test:b muted'])
})

test('a video that was paused for too long goes on with another player, where it stood', async () => {
  draw('e')
  await expect.poll(seen).toEqual(['test:e muted'])
  VideoConfig.pause()
  await expect.poll(seen).toEqual([])
  const isOutdated = vi.spyOn(PlayerPlatformView.prototype, 'isOutdated', 'get').mockReturnValueOnce(true)
  onTestFinished(() => isOutdated.mockRestore())
  controllers.get('e')!.currentPosition = 2_000_000
  VideoConfig.play('e')
  await expect.poll(seen).toEqual(['test:e muted'])
  expect(positions).toEqual([0, 2000])
})

test('a video that leaves, or an app that is left, plays no more', async () => {
  draw('c', 'd')
  await expect.poll(seen).toEqual(['test:d muted'])
  draw('c')
  expect([VideoConfig.vid, seen()]).toEqual(['', []])
  VideoConfig.play('c')
  await expect.poll(seen).toEqual(['test:c muted'])
  eventBus.fire(new AppLifecycleStateChangeEvent('inactive'))
  await expect.poll(seen).toEqual([])
  // Another one is current by the time this one goes.
  VideoConfig.play('elsewhere')
  draw()
  expect(VideoConfig.vid).toBe('elsewhere')
})
