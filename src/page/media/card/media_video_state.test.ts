import { expect, test } from 'vitest'
import { VideoConfig } from '../../../manager/sound/video_config'
import { Video } from '../../../model/video'
import { newPhone } from '../../../testing/account'
import { startScreen } from '../../../testing/screens'
import { MediaVideoState } from './media_video_state'
import type { PostScreen } from './post_screen'

test('a video that found no connection stops loading, and begins with the next one', async () => {
  const phone = await newPhone()
  const screen = {} as PostScreen
  const [video, other] = ['sea', 'city'].map(vid =>
    startScreen(new MediaVideoState(), { vid, video: Video.of({ videoPath: vid }), screen }),
  )
  phone.setOnline(false)
  VideoConfig.play('sea')
  await expect.poll(() => video!.isLoading).toBe(true)
  video!.player!.onPlayError!()
  expect(video!.isLoading).toBe(false)

  phone.setOnline(true)
  await expect.poll(() => video!.isLoading).toBe(true)
  expect(other!.playerView).toBeUndefined()

  const { player } = video!
  player!.isPlaying = true
  phone.setOnline(false)
  phone.setOnline(true)
  expect(video!.player).toBe(player)
})
