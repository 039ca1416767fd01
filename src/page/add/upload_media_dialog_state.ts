import { keepScreenOnDuringWork } from '../../channel/screen'
import { OSSMediaUploadEvent } from '../../eventbus/events'
import { upload, type VideoFiles } from '../../manager/files/upload'
import { account } from '../../model/account'
import { PageType } from '../../model/enum/app_state'
import { mentionsIn } from '../../model/mentions'
import type { Voice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { PageState, state } from '../../navigation/page_state'
import { HttpApi } from '../../net/http_api'
import { isUnanswered } from '../../net/response/failure_code'
import { showErrorSnackBar } from '../../utils/message'
import { exists } from '../../utils/files'

export interface PostDraft {
  voice?: Voice
  images: string[]
  video?: VideoFiles
  /**
   * What the server was asked for without telling what came of it. The next attempt asks for the same again: under
   * its grant there is never a second post.
   */
  unsettled?: PostRequest
}

type PostRequest = Parameters<typeof HttpApi.addAIMedia>[0]

const failureText = '动态发布失败'

/** One attempt to publish a post. It lasts as long as its dialog: closing that calls it off. */
export class UploadMediaDialogState extends PageState<PostDraft> {
  /** In percent. */
  @state accessor progress = 0
  /** Not once the server has been asked to publish: only its reply tells whether there is a post. */
  @state accessor canCancel = true
  readonly #attempt = new AbortController()
  readonly #isSameAccount = account.watch()

  override initState() {
    this.listen(OSSMediaUploadEvent, ({ progress }) => (this.progress = progress))
    this.endWith(() => this.#attempt.abort())
    this.endWith(keepScreenOnDuringWork())
    void this.#publish().catch((error: unknown) => {
      this.#fail(failureText)
      throw error
    })
  }

  override onBack = () => this.canCancel

  cancel() {
    if (this.canCancel) this.pop()
  }

  get #isWanted(): boolean {
    return this.mounted && this.#isSameAccount()
  }

  async #publish() {
    const request = this.args.unsettled ?? (await this.#upload())
    if (!request) return
    this.canCancel = false
    const reply = await HttpApi.addAIMedia(request)
    // There may be a post, although the request has failed.
    this.args.unsettled = isUnanswered(reply) ? request : undefined
    if (reply.code !== 0 || !this.#isWanted) return this.#fail(reply.msg)
    void appNavigator.pushAlone('/home', { pageType: PageType.WLog })
  }

  /** Gives what publishes the post, once its files have arrived; nothing when the attempt is over. */
  async #upload(): Promise<PostRequest | void> {
    const { voice, images, video } = this.args
    if (video && !(await exists(video.coverPath))) return this.#fail('视频封面截取失败')
    if (video && !(await exists(video.videoPath))) return this.#fail('视频导出失败')
    if (!this.#isWanted) return this.pop()

    const sent = await upload.post({ hasVoice: Boolean(voice), images, video }, this.#attempt.signal)
    if (!sent || !this.#isWanted) return this.#fail(failureText)

    return {
      ...voice?.fields,
      atUsers: voice ? mentionsIn(voice.atUsers, voice.audio.asrContent) : new Map(),
      video: { ...sent.video },
      albumPath: sent.albumPath,
      albumCount: images.length,
      requestId: sent.requestId,
    }
  }

  /** Whoever has called the attempt off needn't hear that it failed. */
  #fail(text: string) {
    if (this.#isWanted) showErrorSnackBar(text)
    this.pop()
  }
}
