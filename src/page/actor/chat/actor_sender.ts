import { beyondScreen, ResultWait } from '../../../answers/result_wait'
import { AIActorSessionChatImageResultEvent } from '../../../eventbus/events'
import { upload } from '../../../manager/files/upload'
import { account } from '../../../model/account'
import type { AIActorChat } from '../../../model/ai_actor'
import { OSSPutType } from '../../../model/enum/enums'
import { AIActorChatType } from '../../../model/enum/named_enums'
import type { AIActorSessionChatImageResult } from '../../../model/job_result'
import type { Voice } from '../../../model/voice'
import { HttpApi } from '../../../net/http_api'
import { type ActorStreamEnd, type ActorStreamEvent, ActorStreams } from '../../../net/http_api/actor_streams'
import { FailureCode, isUnsure } from '../../../net/response/failure_code'
import { showErrorSnackBar, showSnackBar, showToast } from '../../../utils/message'
import { ChatState } from './actor_chat_list'
import type { ActorChatScreen, ActorHistory } from './actor_history'

/** In milliseconds: after this the user may go on, though the server hasn't looked at the photo yet. */
const longestPhotoWait = 30_000

interface Screen extends ActorChatScreen {
  readonly history: ActorHistory
  /** What every request says, as it is at the moment. */
  readonly target: { sessionId: string; noAudio: boolean }
}

function tellFailure(end: ActorStreamEnd) {
  if (end === 'tooBusy') showToast('当前任务过多，请稍后再试')
  else if (end === 'failed') showErrorSnackBar('回复失败，请稍后重试')
}

/** Sends the actor one message at a time, and lets its answer grow in the list. */
export class ActorSender {
  /** From the start of a send to the end of its answer. */
  isSending = false
  #sent: Promise<void> | undefined
  readonly #photoResult = new ResultWait(beyondScreen, AIActorSessionChatImageResultEvent)

  constructor(private readonly screen: Screen) {}

  /** Answers whether the server has taken it. */
  async addTextChat(typed: string): Promise<boolean> {
    const text = typed.trim()
    if (text)
      return this.#send({ chatType: AIActorChatType.Text, content: text }, id =>
        this.#hearAnswer(id, hear => ActorStreams.text({ ...this.screen.target, text }, hear)),
      )
    showSnackBar('不支持发送空白文本', { iconData: 'error' })
    return false
  }

  /** Waits for its turn: a voice may be recognised only while something else is being answered. */
  async addAIAudioChat({ audio, fields }: Voice): Promise<boolean> {
    const isSameAccount = account.watch()
    while (this.isSending) await this.#sent
    if (!isSameAccount()) return false
    return this.#send({ chatType: AIActorChatType.Audio, audio }, id =>
      this.#hearAnswer(id, hear => ActorStreams.voice({ ...this.screen.target, ...fields }, hear)),
    )
  }

  /** A photo is uploaded, registered and looked at by the server before its answer can be asked for. */
  addImageChat(path: string) {
    const sizes = { imageLarge: path, imageMedium: path, imageThumbnail: path }
    return this.#send({ chatType: AIActorChatType.Image, ...sizes }, async id => {
      const { list, history } = this.screen
      const isSameAccount = account.watch()
      const uploaded = await upload.picture(OSSPutType.AIActorChatImage, path)
      if (!isSameAccount()) return
      if (!uploaded) return showErrorSnackBar('上传图片失败')
      // The user may begin another dialogue before the answer.
      const { sessionId } = this.screen.target
      const register = async () => {
        const { key: imageKey, requestId } = uploaded
        const reply = await HttpApi.addAIActorSessionImageChat({ ...this.screen.target, requestId, imageKey })
        if (reply.code === 0) this.#take({ kind: 'chat', chat: reply.chat }, id)
        else if (isUnsure(reply)) await history.findSent()
        return reply
      }
      const answer = ({ requestId }: AIActorSessionChatImageResult) => {
        list.setState(requestId, ChatState.Generated)
        this.screen.redraw()
        return this.#hearAnswer(id, hear => ActorStreams.photo({ ...this.screen.target, sessionId }, hear))
      }
      const outcome = await this.#photoResult.run({
        request: register,
        matches: (result, reply) => result.requestId === reply.requestId,
        isOurs: ({ requestId }) => list.keyOf({ id: requestId }) === id,
        timeout: longestPhotoWait,
        onLate: result => void answer(result),
      })
      if (!isSameAccount()) return
      if (outcome.kind === 'result') await answer(outcome.result)
      else if (outcome.kind === 'refused')
        tellFailure(outcome.code === FailureCode.ActorTooBusy ? 'tooBusy' : 'failed')
    })
  }

  /**
   * Lets the answer to a message grow in the list. One that is cut off goes on at the server: what there is of it is
   * shown, and the rest is pushed.
   */
  async #hearAnswer(
    placeholderId: string,
    ask: (hear: (event: ActorStreamEvent) => void) => Promise<ActorStreamEnd>,
  ) {
    const { history, list } = this.screen
    const end = await ask(event => this.#take(event, placeholderId))
    if (end === 'failed') await history.findSent()
    if (end !== 'failed' || !list.isAnswered(placeholderId)) tellFailure(end)
  }

  /** A placeholder that is still there when its send is over has failed, in whatever way. */
  async #send(content: Partial<AIActorChat>, deliver: (placeholderId: string) => Promise<void>) {
    if (this.isSending) return false
    const { screen } = this
    const { history } = screen
    this.isSending = true
    let end = () => {}
    this.#sent = new Promise(resolve => (end = resolve))
    const placeholderId = screen.list.addPlaceholder(content)
    screen.jumpToMessageListBottom()
    try {
      // The chat may have been opened without a connection.
      if (!history.session) await history.getLatestActorSession()
      if (history.session) await deliver(placeholderId)
    } finally {
      screen.list.setState(placeholderId, ChatState.Failed)
      this.isSending = false
      end()
      screen.redraw()
    }
    return !screen.list.has(placeholderId)
  }

  #take(event: ActorStreamEvent, placeholderId: string) {
    const { list } = this.screen
    if (event.kind === 'replyChatText') return list.appendText(event.chatId, event.text)
    if (event.kind === 'replyChat') list.put(event.chat)
    else list.confirm(placeholderId, event.chat)
    this.screen.redraw()
  }
}
