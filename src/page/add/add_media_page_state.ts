import { CommonPlugin } from '../../channel/common_plugin'
import { ossEvent } from '../../channel/oss_plugin'
import { eventBus } from '../../eventbus/event_bus'
import { EditVideoFinishEvent, OSSMediaUploadEvent, SelectedPicturesEvent } from '../../eventbus/events'
import type { VideoFiles } from '../../manager/files/upload'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { Video } from '../../model/video'
import type { Voice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { PageState, state } from '../../navigation/page_state'
import { hearPick } from '../../navigation/picks'
import { HttpErrorResponse, Network } from '../../net/network'
import { showErrorSnackBar } from '../../utils/message'
import { deleteIfExists } from '../../utils/files'
import { SpeechDraft } from '../../widget/chat/speech_draft'
import { showTtsSenderDialog } from '../../widget/chat/tts_sender_dialog'
import { confirmDialog } from '../../widget/dialogs/confirm_dialog'
import { mayUsePhotos, mayUseVideos } from '../../widget/pictures/photo_openers'
import { showUploadMediaDialog } from './upload_media_dialog'
import type { PostDraft } from './upload_media_dialog_state'

const maxPhotoCount = 3
const photoLimitText = `最多选择${maxPhotoCount}张图片`
const eitherOrText = '不能同时添加视频和图片'

/** A post in the making: at most one voice, and either a video or a few photos. */
export class AddMediaPageState extends PageState {
  @state accessor voice: Voice | undefined
  @state accessor video: Video | undefined
  /** In the order in which they were added. */
  @state accessor photoPaths: string[] = []
  /** A voice is being spoken, or still on its way. */
  @state accessor isRecording = false
  readonly #speech = new SpeechDraft()
  /** What was last to be published. The same draft is handed over again, since an attempt notes there how it ended. */
  #draft: PostDraft = { images: [] }
  /** Of every video that the editor has handed over, also one that was removed or replaced. */
  readonly #exportedPaths: string[] = []

  override initState() {
    this.listen(EditVideoFinishEvent, files => void this.initVideo(files))
    this.endWith(
      ossEvent.listen(({ type, progress }) => {
        if (type === 'mediaUpload') eventBus.fire(new OSSMediaUploadEvent(Number(progress)))
      }),
    )
  }

  override onBack() {
    void this.leave()
    return false
  }

  /** Published or given up, the draft needs its files no more. */
  override dispose() {
    void this.#deleteFiles()
  }

  get isEmpty(): boolean {
    return !this.voice && !this.video && !this.photoPaths.length
  }

  /** Takes the place of the voice that was there; nothing removes it. */
  setVoice(voice: Voice | undefined) {
    // A recorded one may come after the user has left all the same.
    if (!this.mounted) return
    AudioPlayerManager.stop()
    this.voice = voice
  }

  setRecording(isRecording: boolean) {
    AudioPlayerManager.stop()
    this.isRecording = isRecording
  }

  async addAIVoice() {
    const voice = await showTtsSenderDialog({ draft: this.#speech, sendText: '添加', isAtFriends: true })
    if (voice) this.setVoice(voice)
  }

  async toPhotoSelector() {
    const maxSelectCount = maxPhotoCount - this.photoPaths.length
    if (maxSelectCount <= 0) return showErrorSnackBar(photoLimitText)
    if (this.video) return showErrorSnackBar(eitherOrText)
    if (!(await mayUsePhotos()) || !this.isInFront) return
    hearPick(this, SelectedPicturesEvent, ({ paths }) => {
      this.photoPaths = [...this.photoPaths, ...paths]
      this.video = undefined
    })
    void appNavigator.push('/photoSelector', { fromRouteName: '/addMedia', sendText: '添加', maxSelectCount })
  }

  removePhoto(index: number) {
    this.photoPaths = this.photoPaths.toSpliced(index, 1)
  }

  async toVideoSelector() {
    // Said now, not after the user has edited a video.
    if (this.photoPaths.length) return showErrorSnackBar(eitherOrText)
    if ((await mayUseVideos()) && this.isInFront)
      void appNavigator.push('/mediaVideoSelector', { isFromHomePage: true })
  }

  async initVideo({ videoPath, coverPath }: VideoFiles) {
    this.#exportedPaths.push(videoPath, coverPath)
    const info = await CommonPlugin.videoInfo(videoPath).catch(() => undefined)
    if (!info) return showErrorSnackBar('视频导出失败')
    this.video = Video.of({
      ...info,
      id: `${Date.now()}AddMediaVideo`,
      videoPath,
      coverLargePath: coverPath,
      coverMediumPath: coverPath,
      coverThumbnailPath: coverPath,
    })
  }

  submit() {
    if (!this.isInFront) return
    AudioPlayerManager.stop()
    const { voice, video, photoPaths } = this
    if (!Network.isNetworkAvailable()) return showErrorSnackBar(HttpErrorResponse.network.msg)
    if (this.isEmpty) return showErrorSnackBar('请添加语音、视频或图片')
    if (video && photoPaths.length) return showErrorSnackBar('不可同时上传视频和图片')
    const isSame =
      voice === this.#draft.voice &&
      photoPaths === this.#draft.images &&
      video?.videoPath === this.#draft.video?.videoPath
    if (!isSame) {
      const files = video && { videoPath: video.videoPath, coverPath: video.coverLargePath }
      this.#draft = { voice, images: photoPaths, video: files }
    }
    void showUploadMediaDialog(this.#draft)
  }

  async leave() {
    if (!this.isInFront) return
    AudioPlayerManager.stop()
    const hasNothing = this.isEmpty && !this.isRecording
    if (hasNothing || (await confirmDialog('确定退出编辑当前动态页面？'))) this.pop()
  }

  /** Only the videos': the photos are the album's, and a voice lies on the server. */
  async #deleteFiles() {
    for (const path of this.#exportedPaths) await deleteIfExists(path)
  }
}
