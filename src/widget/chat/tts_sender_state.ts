import { ResultWait } from '../../answers/result_wait'
import { AudioPlugin } from '../../channel/audio_plugin'
import { shareFile } from '../../channel/share'
import { ChangeSpeakerEvent, StopAISpeakerTTSCloneEvent, TtsCloneResultEvent } from '../../eventbus/events'
import { fetchFile } from '../../manager/files/source_url'
import { addressOf, PrefsAISpeakerSetting } from '../../manager/settings/prefs_ai_speaker_setting'
import type { AISpeaker } from '../../model/ai_speaker'
import type { Audio } from '../../model/audio'
import type { ChatGroup } from '../../model/chat_group'
import { AISpeakerType, AudioType } from '../../model/enum/enums'
import { audioOfResult, type TtsCloneResult } from '../../model/job_result'
import { phraseVoice, spokenVoice, type Voice } from '../../model/voice'
import { appNavigator } from '../../navigation/navigator'
import { PageState, state } from '../../navigation/page_state'
import { HttpApi } from '../../net/http_api'
import { FailureCode, isUnsure } from '../../net/response/failure_code'
import { showToast } from '../../utils/message'
import { askForReviewIn } from '../../utils/ask_for_review'
import type { SpeechDraft } from './speech_draft'

export interface TtsSenderArgs {
  /** Kept by the opener: what wasn't confirmed is there again the next time. */
  draft: SpeechDraft
  /** On the button that confirms; "发送" unless given. */
  sendText?: string
  /** An "@" offers the members of this group. */
  chatGroup?: ChatGroup
  /** An "@" offers the user's friends. */
  isAtFriends?: boolean
  /** Speaks in place of the voice in use. */
  speaker?: AISpeaker
}

/** In code units. */
export const maxLength = 200
/** In milliseconds. */
const longestSynthesis = 60_000
const reviewDelay = 10_000

const requestSpeech = (text: string, speaker: AISpeaker) =>
  speaker.modelType === AISpeakerType.Speed
    ? HttpApi.ttsSpeed({ text, speakerId: speaker.speakerId })
    : HttpApi.ttsClone({ text, ...addressOf(speaker) })

/** Turns a typed text into speech of an AI voice. It sends nothing: it closes with the voice that the user confirms. */
export class TtsSenderDialogState extends PageState<TtsSenderArgs, Voice> {
  /** The people who can be mentioned are on offer. */
  @state accessor isPicking = false
  /** Counts the changes of the voice in use; its phrases are loaded anew after each. */
  @state accessor speakerChanges = 0

  readonly #wait = new ResultWait(this, TtsCloneResultEvent)
  /** Stands for the synthesis that is under way, the waking of its voice included. */
  #attempt: symbol | undefined

  override initState() {
    if (this.draft.speaker?.speakerId !== this.speaker?.speakerId) this.#dropSpoken()
    this.endWith(this.draft.watch(() => this.redraw()))
    this.listen(ChangeSpeakerEvent, () => {
      const { isGenerating } = this
      this.#giveUp()
      this.speakerChanges++
      if (isGenerating) void this.startTextToSpeech()
      else this.#dropSpoken()
    })
    this.listen(StopAISpeakerTTSCloneEvent, () => this.#giveUp())
  }

  get draft(): SpeechDraft {
    return this.args.draft
  }

  /** What can be heard and confirmed. */
  get preview(): Voice | undefined {
    return this.draft.voice
  }
  set preview(voice) {
    Object.assign(this.draft, { voice, speaker: this.speaker })
    this.redraw()
  }

  get isGenerating(): boolean {
    return this.#attempt !== undefined
  }

  get speaker(): AISpeaker | undefined {
    return this.args.speaker ?? PrefsAISpeakerSetting.currentSpeaker
  }

  edit(text: string, caret: number) {
    const isAt = this.draft.edit(text, caret)
    this.preview = undefined
    if (isAt) void this.#mention(caret)
  }

  async chooseSpeaker() {
    await appNavigator.push('/ai_speaker_list', { isFromHome: false, isFromSelector: false })
    this.redraw()
  }

  choosePhrase(speaker: AISpeaker, phrase: Audio) {
    this.#giveUp()
    this.draft.set(phrase.asrContent)
    this.preview = phraseVoice(speaker, phrase)
  }

  async startTextToSpeech() {
    const { speaker, draft } = this
    if (!speaker) return showToast('请选择AI语音机器人')
    draft.set(draft.text.trim())
    this.redraw()
    if (!draft.text || this.isGenerating) return
    if (draft.text.length > maxLength) return showToast(`文本字数超${maxLength}字啦`)
    const attempt = (this.#attempt = Symbol())
    this.preview = undefined
    try {
      await this.#synthesise(draft.text, speaker)
    } finally {
      if (this.#attempt === attempt) this.#attempt = undefined
      this.redraw()
    }
  }

  confirm() {
    const { preview } = this
    if (preview) {
      this.draft.clear()
      this.pop(preview)
    } else if (!this.isGenerating) showToast('请将文字转语音或选择AI常用语')
  }

  /** Where the phone has nothing to share with, the voice is saved. */
  shareAudio(audio: Audio) {
    return handOver(audio, path => shareFile(path, audio.asrContent))
  }

  saveAudio(audio: Audio) {
    return handOver(audio, AudioPlugin.saveAudio)
  }

  async #synthesise(text: string, speaker: AISpeaker) {
    const outcome = await this.#wait.run({
      request: () => requestSpeech(text, speaker),
      matches: (result, reply) => result.ttsCloneRequestId === reply.ttsCloneRequestId,
      timeout: longestSynthesis,
      onLate: result => this.#take(result),
    })
    if (outcome.kind === 'result') this.#take(outcome.result)
    // A refusal is about the voice, also where an earlier request may have been taken.
    else if (outcome.kind === 'timeout' || (outcome.kind === 'refused' && isUnsure({ code: outcome.code })))
      showToast('文字转AI语音超时')
    else if (outcome.kind === 'refused' && outcome.code === FailureCode.SpeakerNotAwake)
      // A voice that wakes meanwhile is a change of voice, on which the synthesis begins again.
      await PrefsAISpeakerSetting.useAISpeaker(speaker)
    else if (outcome.kind === 'refused') PrefsAISpeakerSetting.noteRefusal(speaker, outcome.code)
  }

  #take(result: TtsCloneResult) {
    if (result.error) return showToast(result.error)
    // A late result may be of a text that has been changed since.
    if (result.text === this.draft.text)
      this.preview = spokenVoice(result.ttsCloneRequestId, audioOfResult(result), this.draft.atUsers)
    // Fetched now, it plays and is shared without a pause.
    void fetchFile(result.audioPath)
    askForReviewIn(reviewDelay)
  }

  /** Another AI voice is in use. The user's own recording stays. */
  #dropSpoken() {
    if (this.preview?.fields.audioType !== AudioType.Raw) this.preview = undefined
  }

  #giveUp() {
    this.#wait.drop()
    this.#attempt = undefined
    this.redraw()
  }

  /** Offers people for the "@" that ends at `caret`. */
  async #mention(caret: number) {
    const { chatGroup, isAtFriends } = this.args
    if (this.isPicking || !(chatGroup || isAtFriends)) return
    this.isPicking = true
    const users = await (chatGroup
      ? appNavigator.push('/at_chat_group_user_selector', { chatGroup })
      : appNavigator.push('/at_friends_selector'))
    for (const { id, name } of users ?? []) this.draft.atUsers.set(id, name)
    this.draft.insert(users?.map(({ name }) => name).join('@') ?? '', caret)
    this.isPicking = false
  }
}

/** Gives a voice's file to the user; `give` answers where he finds it, if it was saved. */
async function handOver({ audioPath }: Audio, give: (path: string) => Promise<string>) {
  const { code, msg, path } = await fetchFile(audioPath)
  if (code !== 0) return showToast(msg)
  const location = await give(path)
  if (location) showToast(`语音存储在${location}`)
}
