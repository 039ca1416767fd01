import { account } from '../model/account'
import type { Audio } from '../model/audio'
import type { Chat } from '../model/chat'
import { clockError, nowInSeconds } from '../model/time'
import type { Reply } from '../net/http_api/endpoint'
import { BaseResponse } from '../net/response/base_response'
import { FailureCode, isUnsure } from '../net/response/failure_code'
import { longestTurn, TurnsByKey } from '../utils/turns'
import { lookUp } from './look_up'

/** What the server has of a voice. That of a talk with a stand-in tells no time. */
type Copy = Pick<Chat, 'id' | 'audio'> & Partial<Pick<Chat, 'isSender' | 'createdAt'>>

/** A voice that the user says somewhere. */
export interface Said<Kept extends Copy> {
  /** The id of the post, the topic or the talk. */
  place: string
  audio: Audio
  /** To where it goes back when it fails. */
  draft: { arrived(text: string, time: number): void }
  /** Gets the server's copy, be it minutes after the failure. */
  take(copy: Kept): void
  /** It had failed, and the user sends the same recording again, perhaps from another screen. */
  drop?(): void
}

interface Voice extends Said<Copy> {
  /** In seconds: from when on the server may have it. Never before it is sent, nor after a clear refusal. */
  since: number
  /** While it is on its way. */
  reply?: Promise<unknown>
  hasFailed?: boolean
}

/** Of one sign-in: the voices without a copy, in the order in which they were said, and by id the copies that have gone to one. */
const newMemory = () => ({ isCurrent: account.watch(), voices: new Set<Voice>(), known: new Set<string>() })
let memory = newMemory()
const present = () => (memory.isCurrent() ? memory : (memory = newMemory()))

const turns = new TurnsByKey()

/** The same word in the same place. A recording in which no words were recognised is known by its length. */
const wordIn = (place: string, { asrContent, duration }: Audio) => `${place} ${asrContent || duration}`

function settle(voice: Voice, copy: Copy) {
  const { voices, known } = present()
  known.add(copy.id)
  if (!voices.delete(voice)) return
  voice.take(copy)
  if (voice.hasFailed) voice.draft.arrived(voice.audio.asrContent, copy.createdAt ?? nowInSeconds())
}

/**
 * Whoever reads what the server has in some place tells it here: what counts as failed may be among it. A copy that could be
 * that of two voices waits until neither is on its way. Then the newer one has it.
 */
export function noteCopies(place: string, copies: Copy[]) {
  const { voices, known } = present()
  for (const copy of copies) {
    const { id, isSender = true, audio, createdAt = Infinity } = copy
    if (!isSender || !audio || known.has(id)) continue
    const word = wordIn(place, audio)
    const equal = [...voices].filter(
      voice => wordIn(voice.place, voice.audio) === word && voice.since - clockError < createdAt,
    )
    const replies = equal.flatMap(({ reply }) => reply ?? [])
    if (equal.length > 1 && replies.length)
      void Promise.allSettled(replies).then(() => noteCopies(place, [copy]))
    else if (equal.length) settle(equal.at(-1)!, copy)
  }
}

type Taken<Answer> = Extract<Answer, { code: 0 }>

/**
 * Sends a voice, and gives the reply; after a sign-out, nothing. The same word is said in the same place one after another,
 * and after a lost reply the server is asked what it has there before the next one leaves. So it's clear whose copy each is.
 * `takeTurn` is for a place in which all voices keep their order.
 */
export async function say<Kept extends Copy, Answer extends { code: number }>(
  said: Said<Kept>,
  send: () => Promise<Reply<{ chat: Kept }>>,
  ask: () => Promise<Answer>,
  read: (answer: Taken<Answer>) => Kept[],
  takeTurn = (attempt: () => Promise<BaseResponse | undefined>) =>
    turns.take(wordIn(said.place, said.audio), attempt, longestTurn),
): Promise<BaseResponse | undefined> {
  const { place, audio, draft } = said
  const { voices, isCurrent } = present()
  const voice: Voice = { ...said, since: Infinity }
  for (const former of voices)
    if (
      former.hasFailed &&
      former.place === place &&
      former.draft === draft &&
      former.audio.id === audio.id
    ) {
      // Of several tries at the same, the first may have arrived.
      voice.since = former.since
      voices.delete(former)
      former.drop?.()
    }
  voices.add(voice)
  const reply = await takeTurn(async () => {
    if (!isCurrent() || !voices.has(voice)) return undefined
    const { since } = voice
    voice.since = Math.min(since, nowInSeconds())
    const reply = await (voice.reply = send().finally(() => (voice.reply = undefined)))
    if (!isCurrent()) return undefined
    if (reply.code === 0) settle(voice, reply.chat)
    else if (isUnsure(reply))
      await lookUp(ask, answer => answer.code === 0 && noteCopies(place, read(answer as Taken<Answer>)))
    // A server in trouble may have taken it all the same.
    else if (reply.code !== FailureCode.ServerInTrouble) voice.since = since
    return reply as BaseResponse
  })
  if (!isCurrent()) return undefined
  voice.hasFailed = voices.has(voice)
  return voice.hasFailed ? reply : new BaseResponse(0, '')
}
