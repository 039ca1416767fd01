import { readFile } from 'node:fs/promises'
import { button, chooseFiles, screen } from '../e2e/steps'
import { type Figure, median, milliseconds } from './figure'
import { onSlowPhone, type SlowPhone } from './slow_phone'

const rounds = 3
const voices = 300
const switches = 15

/** The import of a song as a voice's clip, and a switch of the voice in use. */
export function measureVoices(): Promise<Figure[]> {
  return onSlowPhone({}, async phone => {
    const { page } = phone
    const switchTimes = await timeSwitches(phone)
    // An MP3 is a row of frames, so copies of one make a longer one.
    const buffer = Buffer.concat(Array<Buffer>(60).fill(await readFile('e2e/sounds/four_seconds.mp3')))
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
      {
        figure: 'a switch among 300 voices, reply to screen',
        value: milliseconds(median(switchTimes)),
        goal: 'at most 50 ms',
      },
    ]
  })
}

/** Leaves the tab open. */
async function timeSwitches({ page, server, me }: SlowPhone): Promise<number[]> {
  const path = '/speaker/get_head_spks'
  const head = await server.as<{ officialSpeakers: object[] }>(me.id, path)
  const few = head.officialSpeakers
  const officialSpeakers = Array.from({ length: voices }, (_, index) =>
    index < few.length ? few[index] : { ...few[index % few.length], id: `voice${index}` },
  )
  await server.reply({ path, data: { ...head, officialSpeakers } })
  await button(page, 'AI声音').tap()

  const times: number[] = []
  while (times.length < switches) {
    const use = button(page.getByRole('group', { name: times.length % 2 ? '小溪' : '老周' }).first(), '使用')
    await use.tap({ trial: true })
    times.push(await use.evaluate(timeFromReply))
  }
  return times
}

/** In the page: to the end of the frame in which the tapped control has given way to "使用中". */
async function timeFromReply(control: HTMLElement): Promise<number> {
  performance.clearResourceTimings()
  control.click()
  await new Promise(changed =>
    new MutationObserver(changed).observe(control.parentElement!, { childList: true }),
  )
  await new Promise(requestAnimationFrame)
  await new Promise(resolve => setTimeout(resolve))
  const end = performance.now()
  const [reply] = performance.getEntriesByName(
    `${location.origin}/speaker/switch_spk`,
  ) as PerformanceResourceTiming[]
  return end - reply!.responseEnd
}
