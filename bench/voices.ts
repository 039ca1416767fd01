import { readFile } from 'node:fs/promises'
import { button, chooseFiles, screen } from '../e2e/steps'
import { type Figure, median, milliseconds } from './figure'
import { onSlowPhone } from './slow_phone'

const rounds = 3

/** The import of a song as a voice's clip. */
export function measureVoices(): Promise<Figure[]> {
  return onSlowPhone({}, async ({ page }) => {
    // An MP3 is a row of frames, so copies of one make a longer one.
    const buffer = Buffer.concat(Array<Buffer>(60).fill(await readFile('e2e/sounds/four_seconds.mp3')))
    await button(page, 'AI声音').tap()
    await page.getByRole('group', { name: '我的声音' }).getByRole('button', { name: '详情' }).tap()
    await button(page, '上传语音').tap()

    const times: number[] = []
    while (times.length < rounds) {
      await chooseFiles(button(page, '上传本地音频'), { name: 'song.mp3', mimeType: 'audio/mpeg', buffer })
      await button(page, '选择').first().tap({ trial: true })
      const start = performance.now()
      await button(page, '选择').first().tap()
      await page.waitForFunction(() => document.querySelector('[data-handle]'))
      times.push(performance.now() - start)
      // The next round would wait for the MP3 that is still being made for listening.
      await screen(page, '/processAudioList').getByRole('button', { name: '播放' }).tap()
      await button(page, '停止').waitFor({ timeout: 120_000 })
      await screen(page, '/processAudioList').getByText('返回').tap()
    }
    return [
      {
        figure: 'an MP3 of 4 minutes, 选择 to its editor',
        value: milliseconds(median(times)),
        goal: 'at most 3 s',
      },
    ]
  })
}
