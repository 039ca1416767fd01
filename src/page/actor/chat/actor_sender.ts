import { AIActorSessionChatImageResultEvent } from '../../../eventbus/events'
import { beyondScreen, ResultWait } from '../../../manager/result_wait'
import { upload } from '../../../manager/upload'
import { account } from '../../../model/account'
import type { AIActorChat } from '../../../model/ai_actor'
import { OSSPutType } from '../../../model/enum/enums'
import { AIActorChatType } from '../../../model/enum/named_enums'
import type { AIActorSessionChatImageResult } from '../../../model/job_result'
import type { Voice } from '../../../model/voice'
import { HttpApi } from '../../../net/http_api'
import { type ActorStreamEnd, type ActorStreamEvent, ActorStreams } from '../../../net/http_api/actor_streams'
import { FailureCode } from '../../../net/response/failure_code'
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
      return this.#send({ chatType: AIActorChatType.Text, content: text }, async id =>
        tellFailure(await ActorStreams.text({ ...this.screen.target, text }, event => this.#take(event, id))),
      )
    showSnackBar('不支持发送空白文本', { iconData: 'error' })
    return false
  }

  /** Waits for its turn: a voice may be recognised only while something else is being answered. */
  async addAIAudioChat({ audio, fields }: Voice): Promise<boolean> {
    const isSameAccount = account.watch()
    while (this.isSending) await this.#sent
    if (!isSameAccount()) return false
    return this.#send({ chatType: AIActorChatType.Audio, audio }, async id =>
      tellFailure(
        await ActorStreams.voice({ ...this.screen.target, ...fields }, event => this.#take(event, id)),
      ),
    )
  }

  /** A photo is uploaded, registered and looked at by the server before its answer can be asked for. */
  addImageChat(path: string) {
    const sizes = { imageLarge: path, imageMedium: path, imageThumbnail: path }
    return this.#send({ chatType: AIActorChatType.Image, ...sizes }, async id => {
      const isSameAccount = account.watch()
      const uploaded = await upload.picture(OSSPutType.AIActorChatImage, path)
      if (!isSameAccount()) return
      if (!uploaded) return showErrorSnackBar('上传图片失败')
      const register = async () => {
        const { key: imageKey, requestId } = uploaded
        const reply = await HttpApi.addAIActorSessionImageChat({ ...this.screen.target, requestId, imageKey })
        if (reply.code === 0) this.#take({ kind: 'chat', chat: reply.chat }, id)
        return reply
      }
      const outcome = await this.#photoResult.run({
        request: register,
        matches: (result, reply) => result.requestId === reply.requestId,
        timeout: longestPhotoWait,
        onLate: result => void this.#streamImageChat(result),
      })
      if (!isSameAccount()) return
      if (outcome.kind === 'result') await this.#streamImageChat(outcome.result)
      else if (outcome.kind === 'refused')
        tellFailure(outcome.code === FailureCode.ActorTooBusy ? 'tooBusy' : 'failed')
    })
  }

  async #streamImageChat({ requestId }: AIActorSessionChatImageResult) {
    this.screen.list.setState(requestId, ChatState.Generated)
    this.screen.redraw()
    tellFailure(await ActorStreams.photo(this.screen.target, event => this.#take(event)))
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

  #take(event: ActorStreamEvent, placeholderId?: string) {
    const { list } = this.screen
    if (event.kind === 'replyChatText') return list.appendText(event.chatId, event.text)
    if (event.kind === 'replyChat') list.put(event.chat)
    else if (placeholderId) list.confirm(placeholderId, event.chat)
    this.screen.redraw()
  }
}
