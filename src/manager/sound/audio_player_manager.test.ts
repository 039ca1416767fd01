import { beforeAll, beforeEach, expect, test } from 'vitest'
import { installPhone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent, AudioPlayEndEvent, VideoVolumeOffEvent } from '../../eventbus/events'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { AudioPlayerManager } from './audio_player_manager'
import { VideoConfig } from './video_config'

const phone = new MemoryPhone()
let played: unknown[] = []
const ended: string[] = []
const muted: unknown[] = []

beforeAll(() => {
  installPhone(phone)
  phone.methods.set('audio player play', args => void played.push(args))
  phone.methods.set('audio player stop', () => void played.push('stop'))
  eventBus.on(AudioPlayEndEvent, ({ audioId }) => ended.push(audioId))
  eventBus.on(VideoVolumeOffEvent, ({ videoId, volumeOff }) => muted.push([videoId, volumeOff]))
})
beforeEach(() => {
  AudioPlayerManager.stop()
  played = []
  ended.length = muted.length = 0
})

test('the first voice of all is given up when the app is left while it is still fetched', async () => {
  AudioPlayerManager.currentAudioId = 'first'
  eventBus.fire(new AppLifecycleStateChangeEvent('inactive'))
  await expect.poll(() => AudioPlayerManager.currentAudioId).toBe('')
})

test('a voice mutes the video, and the sound of a video ends the voice', async () => {
  VideoConfig.play('v')
  AudioPlayerManager.play('a', '/support/a')
  await expect.poll(() => played).toEqual([{ source: '/support/a', position: 0 }])
  await expect.poll(() => muted).toEqual([['v', true]])
  expect(AudioPlayerManager.isPlayAudio('a')).toBe(true)
  VideoConfig.volumeOffVideo(false)
  await expect.poll(() => played.at(-1)).toBe('stop')
  expect(AudioPlayerManager.currentAudioId).toBe('')
})

test('the end names the voice that plays, which stays current until its control has heard it', async () => {
  AudioPlayerManager.play('a', '/support/a')
  phone.emit('audio player/event', { isCompleted: true })
  await expect.poll(() => ended).toEqual(['a'])
  expect(AudioPlayerManager.isPlayAudio('a')).toBe(true)
})

test('an app that loses attention is silent, also when the voice was still on its way', async () => {
  AudioPlayerManager.playWithPosition('a', 'https://web/a', false, 0)
  eventBus.fire(new AppLifecycleStateChangeEvent('inactive'))
  await expect.poll(() => played).toContain('stop')
  AudioPlayerManager.playWithPosition('b', 'https://web/b', false, 5)
  AudioPlayerManager.stop()
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(played).not.toContainEqual({ source: 'https://web/b', position: 5 })
  expect(ended).toEqual([])
})
