import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../../eventbus/event_bus'
import { HttpUrlErrorEvent } from '../../../eventbus/events'
import type { MemoryPhone } from '../../../host/memory/memory_phone'
import { Video } from '../../../model/video'
import { HttpErrorResponse, Network } from '../../../net/network'
import type { BaseResponse } from '../../../net/response/base_response'
import { newPhone } from '../../../testing/account'
import { delivered } from '../../../testing/delivery'
import { hearMessages } from '../../../testing/messages'
import { ImageDetailPageState } from './image_detail_page_state'
import { VideoDetailPageState } from './video_detail_page_state'

const { success, downloadError, ossFileExpired, ossFileNotFound, videoPlayUnexpectedError } =
  HttpErrorResponse
const address = 'https://web/d/file'
const cached = '/support/m_cache/d/file'

let phone: MemoryPhone

beforeEach(async () => void (phone = await newPhone()))
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const openPicture = (largePath: string, imageErrorResponse?: BaseResponse) =>
  new ImageDetailPageState().start({ largePath, thumbnailPath: '', isLocal: true, imageErrorResponse })

test.each([
  { reply: success, status: 'ready', notice: undefined },
  { reply: downloadError, status: 'failed', notice: ossFileExpired },
])('an expired picture is fetched all the same, and is $status', async ({ reply, status, notice }) => {
  let end = () => {}
  vi.spyOn(Network, 'download').mockImplementation((_url, _path, report) => {
    report?.(1, 4)
    return new Promise(resolve => (end = () => resolve(reply)))
  })
  const viewer = openPicture(address, ossFileExpired)
  await delivered()
  expect([viewer.progress, viewer.errorResponse]).toEqual([0.25, ossFileExpired])
  end()
  await delivered()
  expect([viewer.status, viewer.errorResponse]).toEqual([status, notice])
})

test('a picture that is opened again while it is on its way is fetched only once', async () => {
  const transfer = vi.spyOn(Network, 'download').mockReturnValue(new Promise(() => {}))
  openPicture('https://web/d/large').end()
  await delivered()
  openPicture('https://web/d/large')
  await delivered()
  expect(transfer).toHaveBeenCalledTimes(1)
})

test.each([
  ['a colour', '0xFF3366CC', true],
  ['nothing', '', true],
  ['anything without a network', address, false],
])('%s isn’t fetched, and hasn’t failed', async (_, largePath, isOnline) => {
  phone.setOnline(isOnline)
  const viewer = openPicture(largePath)
  await delivered()
  expect(viewer.status).toBe('awaited')
})

test('a photo that hasn’t left the phone is saved, too', async () => {
  const said = hearMessages()
  await phone.files.write('/support/camera/a.jpg', new Blob(['x']))
  phone.methods.set('quorbel/common saveImageToGallery', () => 'a.jpg')
  const viewer = openPicture('/support/camera/a.jpg')
  await viewer.saveFile()
  expect([viewer.status, said]).toEqual(['ready', ['图片已保存到相册']])
})

async function openVideo(playErrorResponse?: BaseResponse) {
  const viewer = new VideoDetailPageState()
  viewer.start({ vid: 'v', video: Video.of({ videoPath: 'd/file' }), playErrorResponse }, () => viewer.end())
  onTestFinished(() => viewer.end())
  await delivered()
  return viewer
}

test('an expired video plays when it is in the cache', async () => {
  expect((await openVideo(ossFileExpired)).playError).toBe(ossFileExpired)
  await phone.files.write(cached, new Blob(['x']))
  expect((await openVideo(ossFileExpired)).isPlayable).toBe(true)
})

test('a bad address says more than the player’s failure', async () => {
  const viewer = await openVideo()
  eventBus.fire(new HttpUrlErrorEvent(ossFileExpired, 'd/other'))
  await delivered()
  viewer.playback.controller.onPlayError!()
  expect(viewer.playError).toBe(videoPlayUnexpectedError)
  eventBus.fire(new HttpUrlErrorEvent(ossFileNotFound, 'd/file'))
  await delivered()
  viewer.playback.controller.onPlayError!()
  expect([viewer.playError, viewer.isPlayable]).toEqual([ossFileNotFound, false])
})

test('the track follows the finger, not the player, and the video stays paused', async () => {
  const viewer = await openVideo()
  const { playback } = viewer
  // Before there is a player, nothing is asked of one.
  viewer.setVolumeOff(false)
  playback.drop()

  const sought: unknown[] = []
  phone.methods.set('quorbel/native_player_1 seekTo', args => sought.push(args) > 0)
  playback.controller.onPlatformCreated(1)
  const data = { isPlaying: true, playbackState: 3, currentPosition: 2e6, duration: 10e6 }
  const report = () => phone.emit('quorbel/player_view_event_1', { eventType: 'info', data })
  report()
  playback.hold()
  for (const percent of [50, 130, -5]) {
    playback.drag(percent)
    report()
    playback.drop()
  }
  playback.drag(90)
  playback.cancel()
  expect(sought).toEqual([5000, 10_000, 0].map(positionMs => ({ positionMs })))
  expect([playback.progress, playback.isPlaying]).toEqual([0.2, false])
})

test('the phone’s back button stops the video at once, and closes it a moment later', async () => {
  const viewer = await openVideo()
  vi.useFakeTimers()
  expect([viewer.playback.isPlaying, viewer.onBack(), viewer.playback.isPlaying]).toEqual([
    true,
    false,
    false,
  ])
  vi.advanceTimersByTime(299)
  expect(viewer.mounted).toBe(true)
  vi.advanceTimersByTime(1)
  expect(viewer.mounted).toBe(false)
})
