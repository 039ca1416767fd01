import { expect, onTestFinished, test, vi } from 'vitest'
import { AISpeaker } from '../../../model/ai_speaker'
import type { JsonMap } from '../../../model/json'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { startScreen } from '../../../testing/screens'
import * as actions from '../../../widget/speaker/speaker_actions'
import { AIStandInSpeakerSelectorState } from './speaker_selector'

test('a voice that is deleted takes none of the next page along', async () => {
  await newPhone()
  await signIn('me')
  onTestFinished(() => void vi.restoreAllMocks())
  let voices = Array.from({ length: 15 }, (_, index) => AISpeaker.of({ id: `v${index}` }))
  answerRequests({
    '/speaker/get_spks': ({ page, size }: JsonMap) => ({
      speakers: voices
        .slice((Number(page) - 1) * Number(size), Number(page) * Number(size))
        .map(voice => voice.toJson()),
    }),
  })
  vi.spyOn(actions, 'showSpeakerMenu').mockImplementation(async ({ id }, { onDeleted }) => {
    voices = voices.filter(voice => voice.id !== id)
    onDeleted()
  })
  const screen = startScreen(new AIStandInSpeakerSelectorState(), undefined)
  const { list } = screen
  await expect.poll(() => list.items).toHaveLength(10)
  await screen.showBottomMenu(list.items[3]!)
  await expect.poll(() => list.isLoading).toBe(false)
  await list.loadMore()
  expect(list.items.map(({ id }) => id)).toEqual(voices.map(({ id }) => id))
})
