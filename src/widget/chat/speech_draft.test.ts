import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { lookUp, lookUpsAnswered } from '../../answers/look_up'
import { account } from '../../model/account'
import { Audio } from '../../model/audio'
import { nowInSeconds } from '../../model/time'
import { User } from '../../model/user'
import { recordedVoice, spokenVoice, type Voice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { newPhone } from '../../testing/account'
import { draftFor } from './speech_draft'
import { writeText } from './text_sender'
import { writeVoice } from './tts_sender_dialog'

const voice = spokenVoice('job', Audio.of({ asrContent: '你好' }), new Map([['li', '李四']]))
/** The user opens the composer below, and confirms. */
const composers = {
  text: (send: () => Promise<boolean>) => writeText({ draft: draftFor('conversation', 'li') }, send),
  voice: (send: () => Promise<boolean>) => writeVoice({ draft: draftFor('conversation', 'li') }, send),
}
const confirmed: Record<keyof typeof composers, string | Voice> = { text: '你好', voice }

beforeEach(() => {
  account.loginUser = User.of({ id: 'me' })
  draftFor('conversation', 'li').clear()
  onTestFinished(() => void vi.restoreAllMocks())
})

test.each(['text', 'voice'] as const)('a %s that nobody takes can be confirmed again', async kind => {
  vi.spyOn(appNavigator, 'show').mockResolvedValue(confirmed[kind])
  const written = () => draftFor('conversation', 'li').text
  await composers[kind](async () => true)
  expect(written()).toBe('')
  await composers[kind](async () => false)
  expect(written()).toBe('你好')

  draftFor('conversation', 'li').clear()
  await expect(composers[kind](() => Promise.reject(new Error('The disk is full')))).rejects.toThrow('full')
  expect(written()).toBe('你好')
  expect(draftFor('conversation', 'li').voice).toBe(kind === 'voice' ? voice : undefined)

  // Another text has been begun meanwhile.
  await composers[kind](async () => {
    draftFor('conversation', 'li').set('再见')
    return false
  })
  expect(written()).toBe('再见')
})

test('a text that arrived after all isn’t offered again, unless it has been changed', async () => {
  const draft = draftFor('conversation', 'li')
  const now = nowInSeconds()
  vi.spyOn(appNavigator, 'show').mockResolvedValue('你好 ')
  const redrawn = vi.fn<() => void>()
  onTestFinished(draft.watch(redrawn))
  const loseReply = () => composers.text(async () => false)

  await loseReply()
  draft.arrived('再见', now)
  // The same words, said an hour ago.
  draft.arrived('你好', now - 3600)
  expect(draft.text).toBe('你好 ')
  draft.arrived('你好', now)
  expect(draft.text).toBe('')
  expect(redrawn).toHaveBeenCalledOnce()

  await loseReply()
  draft.edit('你好吗', 3)
  draft.arrived('你好', now)
  expect(draft.text).toBe('你好吗')

  // The news often comes before the wait for the reply is given up.
  draft.clear()
  await composers.text(async () => {
    draft.arrived('你好', now)
    return false
  })
  expect(draft.text).toBe('')
})

test('a first try that arrived settles a second one in vain, and leaves alone what is written after a second that worked', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const draft = draftFor('conversation', 'li')
  const now = nowInSeconds()
  vi.spyOn(appNavigator, 'show').mockImplementation(async () => {
    draft.set('')
    return '你好'
  })
  await composers.text(async () => false)
  vi.advanceTimersByTime(60_000)
  await composers.text(async () => false)
  draft.arrived('你好', now)
  expect(draft.text).toBe('')

  await composers.text(async () => false)
  await composers.text(async () => true)
  draft.edit('你好', 2)
  draft.arrived('你好', nowInSeconds())
  expect(draft.text).toBe('你好')
})

test('a text that may have arrived is sent again only once that is known, and said anew at once', async () => {
  await newPhone()
  const draft = draftFor('conversation', 'li')
  vi.spyOn(appNavigator, 'show').mockImplementation(async () => {
    draft.clear()
    return '你好'
  })
  let answer = 1001
  await composers.text(async () => {
    await lookUp(
      async () => ({ code: answer }),
      () => draft.arrived('你好', nowInSeconds()),
    )
    return false
  })
  expect(draft.text).toBe('你好')
  answer = 0
  const send = vi.fn<() => Promise<boolean>>(async () => true)
  await composers.text(send)
  expect([draft.text, send.mock.calls.length]).toEqual(['', 0])
  await composers.text(send)
  expect(send).toHaveBeenCalledOnce()
})

test('a second try says that it waits for what became of the first, though that question gets lost once more', async () => {
  await newPhone()
  const draft = draftFor('conversation', 'li')
  let answer = (_reply: { code: number }) => {}
  const lost = { code: 1001 }
  const replies = [lost, lost, new Promise<{ code: number }>(resolve => (answer = resolve))]
  await lookUp(
    async () => replies.shift()!,
    () => draft.arrived('你好', nowInSeconds()),
  )
  await draft.sendOrKeep('你好', async () => false)
  const send = vi.fn<() => Promise<boolean>>(async () => true)
  const second = draft.sendOrKeep('你好', send)
  expect([draft.text, appNavigator.isBusy]).toEqual(['', true])
  answer({ code: 0 })
  await second
  expect([appNavigator.isBusy, send.mock.calls.length]).toEqual([false, 0])
})

test('before a second try, a question that hangs is asked only once more', async () => {
  await newPhone()
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const ask = vi.fn<() => Promise<{ code: number }>>(() => new Promise(() => {}))
  await lookUp(ask.mockResolvedValueOnce({ code: 1001 }), () => {})
  void lookUpsAnswered()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(ask).toHaveBeenCalledTimes(3)
})

test('a second try goes though the answer to another look-up can’t be read, but not once the user has signed out', async () => {
  await newPhone()
  const unreadable = vi.fn<() => Promise<{ code: number }>>().mockRejectedValue(new Error('Unreadable'))
  await lookUp(unreadable.mockResolvedValueOnce({ code: 1001 }), () => {})
  const draft = draftFor('conversation', 'li')
  const send = vi.fn<() => Promise<boolean>>(async () => false)
  for (const _try of [1, 2]) await draft.sendOrKeep('你好', send)
  expect([draft.text, send.mock.calls.length]).toEqual(['你好', 2])

  const third = draft.sendOrKeep('你好', send)
  account.changed()
  await third
  expect([draft.text, send.mock.calls.length]).toEqual(['你好', 2])
})

test('a recording leaves alone what stands in the composer, which still goes once it has arrived', async () => {
  const draft = draftFor('conversation', 'li')
  await draft.sendOrKeep('晚上见', async () => false)
  for (const isTaken of [true, false]) await draft.sendVoiceOrKeep(voice, async () => isTaken)
  expect([draft.text, draft.voice]).toEqual(['晚上见', undefined])
  draft.arrived('晚上见', nowInSeconds())
  expect(draft.text).toBe('')
})

test('a recording without recognisable words is taken neither for another nor for a picture', async () => {
  const draft = draftFor('conversation', 'li')
  const [first, second] = [1000, 2000].map(duration => recordedVoice('job', Audio.of({ duration })))
  await draft.sendVoiceOrKeep(first!, async () => false)
  draft.arrived('', nowInSeconds())
  await draft.sendVoiceOrKeep(second!, async () => true)
  expect(draft.voice).toBe(first)
  await draft.sendVoiceOrKeep(second!, async () => {
    draft.arrived('', nowInSeconds())
    return false
  })
  expect(draft.voice).toBe(second)
})

test('whoever says aloud what stands in the composer sends it, and finds it there no more', async () => {
  const draft = draftFor('conversation', 'li')
  await draft.sendVoiceOrKeep(voice, async () => false)
  expect(draft.text).toBe('你好')
  await draft.sendVoiceOrKeep(voice, async () => true)
  expect(draft.text).toBe('')
})

test('each account and each place has a text of its own', () => {
  draftFor('conversation', 'li').set('你好')
  expect(draftFor('post', 'li').text).toBe('')
  account.loginUser = User.of({ id: 'other' })
  expect(draftFor('conversation', 'li').text).toBe('')
})
