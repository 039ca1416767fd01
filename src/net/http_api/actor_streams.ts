import { account } from '../../model/account'
import { AIActorChat } from '../../model/ai_actor'
import { flag, map, readKey, text, type JsonMap } from '../../model/json'
import { Network } from '../network'
import { FailureCode } from '../response/failure_code'
import { SSEClient, type SSEModel } from '../sse/sse_client'
import { voice } from './body_fields'
import { type BodyKeys, type BodyOf, writeBody } from './endpoint'

export type ActorStreamEvent =
  /** The server's copy of what the user sent. */
  | { kind: 'chat'; chat: AIActorChat }
  /** The actor's reply, new or changed. */
  | { kind: 'replyChat'; chat: AIActorChat }
  /** A further piece of a reply's text. */
  | { kind: 'replyChatText'; chatId: string; text: string }

/** "over": the server has said that nothing more comes, or another account has signed in. */
export type ActorStreamEnd = 'over' | 'tooBusy' | 'failed'

function readEvent({ event: kind, data }: SSEModel): ActorStreamEvent | undefined {
  const payload = () => readKey(JSON.parse(data) as JsonMap, 'payload', map())
  if (kind === 'chat' || kind === 'replyChat') return { kind, chat: AIActorChat.fromJson(payload()) }
  if (kind !== 'replyChatText') return undefined
  const piece = payload()
  return { kind, chatId: readKey(piece, 'chatId', text()), text: readKey(piece, 'text', text()) }
}

/**
 * A request whose answer comes bit by bit. Its first end is its last word. It can't be cancelled, since the server
 * would leave the actor's reply unfinished.
 */
const stream =
  <Keys extends BodyKeys>(path: string, keys: Keys) =>
  (body: BodyOf<Keys>, hear: (event: ActorStreamEvent) => void) =>
    new Promise<ActorStreamEnd>(settle => {
      const isSameAccount = account.watch()
      let hasEnded = false
      const end = (how: ActorStreamEnd) => {
        hasEnded = true
        settle(isSameAccount() ? how : 'over')
      }
      const cancel = SSEClient.subscribeToSSE(
        writeBody(keys, body),
        { ...Network.baseRequestHeader(), 'content-type': 'application/json' },
        {
          onEvent(sent) {
            if (sent.event === 'close' || sent.event === 'error' || !isSameAccount()) {
              cancel()
              return end('over')
            }
            const event = hasEnded ? undefined : readEvent(sent)
            if (event) hear(event)
          },
          onError: error => end(String(error).includes(`${FailureCode.ActorTooBusy}`) ? 'tooBusy' : 'failed'),
          onDone: () => end('failed'),
        },
        Network.fullHttpPath(path),
      )
    })

const sessionId = text()
const noAudio = flag()

export const ActorStreams = {
  text: stream('/actor/add_actor_session_text_chat', { sessionId, text: text(), noAudio }),
  voice: stream('/actor/add_actor_session_audio_chat', { sessionId, ...voice, noAudio }),
  /** The answer to the photo that the server has just looked at. */
  photo: stream('/actor/stream_actor_session_image_chat', { sessionId, noAudio }),
}
