import { ResultWait } from '../../../answers/result_wait'
import { CommonPlugin } from '../../../channel/common_plugin'
import { AIActorAvatarResultEvent } from '../../../eventbus/events'
import type { AIActorAvatarResult } from '../../../model/job_result'
import type { AnyPageState } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { fromBase64 } from '../../../utils/encrypt'
import { showErrorSnackBar, showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { saveBytesToFile } from '../../../utils/files'
import { pickRoundPicture } from '../../../widget/pictures/square_pictures'

/** In milliseconds. */
const longestJob = 60_000
const jobFailure = '生成角色形象失败'

export interface Portrait {
  bytes: Uint8Array<ArrayBuffer>
  /** Made once, since each change draws the form again. */
  url: string
}

/** The pictures among which a form's user chooses: generated from a description, or cropped from a photo. */
export class Portraits {
  /** Newest first. */
  readonly avatarImages: Portrait[] = []
  /** What the user has picked or ticked. New pictures leave it so. */
  #chosen: Portrait | undefined
  /** What a new picture is to show. Its field draws itself. */
  prompt = ''
  isGeneratingAvatar = false
  readonly #job: ResultWait<AIActorAvatarResult>

  constructor(
    private readonly screen: AnyPageState,
    /** The selection until the user has chosen: the newest, or -1 for the portrait that the actor has. */
    private readonly firstIndex: 0 | -1,
  ) {
    this.#job = new ResultWait(screen, AIActorAvatarResultEvent)
    screen.endWith(() => this.avatarImages.forEach(({ url }) => URL.revokeObjectURL(url)))
  }

  get selectedAvatarIndex(): number {
    return this.#chosen ? this.avatarImages.indexOf(this.#chosen) : this.firstIndex
  }

  get selected(): Portrait | undefined {
    return this.avatarImages[this.selectedAvatarIndex]
  }

  async createAIActorAvatar() {
    if (!this.prompt) return showErrorSnackBar('请描述你的角色形象')
    const generate = async () => {
      this.screen.redraw()
      const outcome = await this.#job.run({
        request: () => HttpApi.createActorAvatar({ prompt: this.prompt }),
        matches: (result, reply) => result.requestId === reply.requestId,
        // Only this form asks for portraits.
        isOurs: () => true,
        timeout: longestJob,
        onLate: result => this.#take(result),
      })
      if (outcome.kind === 'result') this.#take(outcome.result)
      else if (outcome.kind === 'refused') showErrorSnackBar(jobFailure)
      else if (outcome.kind === 'timeout') showErrorSnackBar('生成角色形象超时')
    }
    await runBusy(this, 'isGeneratingAvatar', generate, jobFailure).finally(() => this.screen.redraw())
  }

  async selectPhoto() {
    const bytes = await pickRoundPicture(this.screen)
    if (!bytes) return
    this.#add(new Uint8Array(bytes))
    this.select(0)
  }

  select(index: number) {
    this.#chosen = this.avatarImages[index]
    this.screen.redraw()
  }

  /** In the place of the chosen picture the newest is chosen. */
  remove(index: number) {
    const [removed] = this.avatarImages.splice(index, 1)
    URL.revokeObjectURL(removed!.url)
    if (removed === this.#chosen) this.select(0)
    else this.screen.redraw()
  }

  #take({ error, result }: AIActorAvatarResult) {
    if (error) return showToast(jobFailure)
    for (const bytes of result.map(fromBase64)) {
      this.#add(bytes)
      // The copy in the gallery is a gift: the phone may refuse it.
      saveBytesToFile(bytes)
        .then(CommonPlugin.saveImageToGallery)
        .catch(() => {})
    }
    this.screen.redraw()
  }

  #add(bytes: Uint8Array<ArrayBuffer>) {
    this.avatarImages.unshift({ bytes, url: URL.createObjectURL(new Blob([bytes])) })
  }
}
