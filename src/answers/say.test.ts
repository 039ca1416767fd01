import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { account } from '../model/account'
import { Audio } from '../model/audio'
import { Chat } from '../model/chat'
import { nowInSeconds } from '../model/time'
import { SimpleUser } from '../model/user'
import { BaseResponse } from '../net/response/base_response'
import type { ChatResponse } from '../net/response/chat_responses'
import type { Reply } from '../net/http_api/endpoint'
import { newPhone, signIn } from '../testing/account'
import { useOwnClock } from '../testing/clock'
import { draftFor } from '../widget/chat/speech_draft'
import { noteCopies, say } from './say'

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)
const after = <T>(seconds: number, give: () => T) =>
  new Promise<T>(resolve => setTimeout(() => resolve(give()), seconds * 1000))

/** What the server has. */
let copies: Chat[]
/** When each voice left, in seconds. */
let left: Record<string, number>
/** Which voice has which copy, and which were dropped. */
let ends: string[]

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  account.changed()
  useOwnClock()
  onTestFinished(() => void vi.useRealTimers())
  copies = []
  left = {}
  ends = []
  draft.clear()
})

const draft = draftFor('post', 'p')
const codes = { taken: 0, refused: 6000, lost: 1001, 'without reply': 1001, 'in trouble': 5000 }
type Fate = keyof typeof codes

/** Says something, of which more is known only after some seconds. */
function speak(name: string, fate: Fate, { word = '嗯', seconds = 1, recording = name, place = 'p' } = {}) {
  const audio = Audio.of({ id: recording, asrContent: word })
  const send = () => {
    left[name] = nowInSeconds() - Date.UTC(2026, 0) / 1000
    const chat = Chat.of({ id: name, sender: SimpleUser.of({ id: 'me' }), audio, createdAt: nowInSeconds() })
    if (fate === 'taken' || fate === 'without reply') copies.push(chat)
    const reply = Object.assign(new BaseResponse(codes[fate], ''), { chat }) as Reply<ChatResponse>
    return after(seconds, () => reply)
  }
  const take = ({ id }: Chat) => void ends.push(`${name}: ${id}`)
  const drop = () => void ends.push(`${name} is dropped`)
  const ask = () => after(0.1, () => ({ code: 0 as const, copies: [...copies] }))
  return say({ place, audio, draft, take, drop }, send, ask, answer => answer.copies)
}

test.each<[Fate, Fate, string[]]>([
  ['taken', 'lost', ['one: one']],
  ['without reply', 'lost', ['one: one']],
  ['without reply', 'without reply', ['one: one', 'two: two']],
  ['lost', 'taken', ['two: two']],
  ['refused', 'without reply', ['two: two']],
  ['lost', 'without reply', ['two: two']],
])('of two that say the same, each needs a copy of its own: %s, %s', async (first, second, expected) => {
  const said = Promise.all([speak('one', first), speak('two', second)])
  // Somebody looks at the post all the time.
  for (let time = 0; time < 40; time++) {
    noteCopies('p', copies)
    await pass(0.1)
  }
  const sent = (await said).filter(reply => reply?.code === 0)
  expect([ends, sent.length <= copies.length]).toEqual([expected, true])
})

test('a reply that hangs holds up the same word for ten seconds, and no other', async () => {
  for (const name of ['one', 'two']) void speak(name, 'taken', { seconds: 30 })
  void speak('other', 'taken', { word: '好' })
  await pass(15)
  noteCopies('p', copies)
  await pass(30)
  expect(left).toEqual({ one: 0, other: 0, two: 10 })
  expect(ends.toSorted()).toEqual(['one: one', 'other: other', 'two: two'])
})

const copy = (id: string) =>
  Chat.of({
    id,
    sender: SimpleUser.of({ id: 'me' }),
    audio: Audio.of({ asrContent: '嗯' }),
    createdAt: nowInSeconds(),
  })

test('of two that have failed, each has the copy that was made after it', async () => {
  const found: Chat[] = []
  for (const name of ['one', 'two']) {
    void speak(name, 'lost')
    await pass(10)
    // The server lists the newest first.
    found.unshift(copy(`of ${name}`))
  }
  noteCopies('p', found)
  expect(ends).toEqual(['two: of two', 'one: of one'])
})

test('a copy that is met twice takes back one text, and not the same word said anew', async () => {
  const fail = async (name: string) => {
    void draft.sendOrKeep('嗯', async () => (await speak(name, 'lost'))?.code === 0)
    await pass(2)
  }
  await fail('one')
  const first = copy('first')
  noteCopies('p', [first])
  expect(draft.text).toBe('')
  await fail('two')
  noteCopies('p', [first])
  expect(draft.text).toBe('嗯')
  noteCopies('p', [copy('second')])
  expect([draft.text, ends]).toEqual(['', ['one: first', 'two: second']])
})

test.each<Fate>(['refused', 'lost'])(
  'a recording that was %s is dropped once it is sent again, but not while it is on its way',
  async fate => {
    const phrase = { recording: 'phrase' }
    void speak('one', fate, phrase)
    void speak('two', fate, phrase)
    await pass(4)
    expect(ends).toEqual([])
    void speak('three', 'taken', phrase)
    await pass(4)
    expect(ends).toEqual(['one is dropped', 'two is dropped', 'three: three'])
  },
)

test.each<Fate>(['lost', 'in trouble'])(
  'what was %s is still found in its talk, though it was tried again in the next one',
  async fate => {
    void speak('one', fate, { recording: 'phrase' })
    await pass(4)
    void speak('two', 'refused', { recording: 'phrase', place: 'next' })
    await pass(4)
    noteCopies('p', [copy('late')])
    expect(ends).toEqual(['one: late'])
  },
)

test('after a sign-out nothing more is said, and nothing told', async () => {
  const said = [speak('one', 'taken'), speak('two', 'taken')]
  await pass(0.5)
  account.changed()
  await pass(2)
  expect([await Promise.all(said), left, ends]).toEqual([[undefined, undefined], { one: 0 }, []])
})
