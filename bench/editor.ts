import type { Page } from 'playwright-core'
import type { measure } from './editor_page'
import { type Figure, median, milliseconds, slowDown } from './figure'

/** The editing canvas with ten seconds of 720p, a filter, a text and music. */
export async function measureEditor(page: Page): Promise<Figure[]> {
  // As text, which the bundler leaves alone.
  const inPage = <T>(name: string) =>
    page.evaluate<T>(`import('/bench/editor_page.ts').then(it => it.${name}())`)
  await inPage('prepare')
  await slowDown(page)
  const { frameRate, scrubs, exporting, fitting } =
    await inPage<Awaited<ReturnType<typeof measure>>>('measure')
  return [
    {
      figure: 'the preview of a 720p clip with a filter',
      value: `${Math.round(frameRate)} frames/s`,
      goal: 'at least 28 frames/s',
    },
    { figure: 'a scrubbed frame of it', value: milliseconds(median(scrubs)), goal: 'at most 150 ms' },
    {
      figure: 'its 10 s exported, with text and music',
      value: milliseconds(exporting),
      goal: 'at most 10 s',
    },
    {
      figure: 'a text of 20 characters fitted to a new box',
      value: milliseconds(fitting),
      goal: 'at most 50 ms',
    },
  ]
}
