import { eventBus } from '../../../eventbus/event_bus'
import { AIActorChangeEvent } from '../../../eventbus/events'
import { upload, type Uploaded } from '../../../manager/upload'
import { account } from '../../../model/account'
import type { AIActor } from '../../../model/ai_actor'
import type { AISpeaker } from '../../../model/ai_speaker'
import { OSSPutType } from '../../../model/enum/enums'
import { appNavigator } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { showErrorSnackBar, showSnackBar } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { BottomMenuAction, showBottomMenu } from '../../../widget/dialogs/bottom_menu'
import { Portraits } from './portraits'

/** The texts that describe an actor, in the order of the form, each with what is said when it is empty. */
const missingTexts = {
  name: '请填写你的角色昵称',
  audioDesc: '请填写你的角色语音开场白',
  systemPrompt: '请填写你的角色设定',
  brief: '请填写你的角色对外简介',
}
export type TextKey = keyof typeof missingTexts
const textKeys = Object.keys(missingTexts) as TextKey[]

type Character = Parameters<typeof HttpApi.createActor>[0]

/** What creating and editing an actor have in common. Everything can be changed at any time, also while it saves. */
export abstract class ActorFormState<Args = unknown> extends PageState<Args> {
  /** Replaced by each keystroke. The field that it went into draws itself. */
  texts: Record<TextKey, string> = { name: '', audioDesc: '', systemPrompt: '', brief: '' }
  @state accessor selectedSpeaker: AISpeaker | undefined = undefined
  @state accessor isPublic = true
  /** From the first try on, what is missing is marked. */
  @state accessor hasSubmitted = false
  @state accessor isSubmitting = false

  abstract readonly portraits: Portraits
  abstract readonly lacksPortrait: boolean
  abstract readonly longestOpeningLine: number
  protected abstract readonly savedText: string
  protected abstract save(character: Character): ReturnType<typeof HttpApi.createActor>

  write(key: TextKey, text: string) {
    this.texts = { ...this.texts, [key]: text }
  }

  async chooseSpeaker() {
    const speaker = await appNavigator.push('/ai_speaker_list', { isFromHome: false, isFromSelector: true })
    if (speaker) this.selectedSpeaker = speaker
  }

  async chooseVisibility() {
    const { PublicAIActorPermissionType: everybody, PrivacyAIActorPermissionType: onlyMe } = BottomMenuAction
    const action = await showBottomMenu([everybody, onlyMe])
    if (action) this.isPublic = action === everybody
  }

  async submit() {
    this.hasSubmitted = true
    const { selectedSpeaker: speaker, texts, isPublic } = this
    if (this.lacksPortrait) return showErrorSnackBar('请添加你的角色形象')
    if (!speaker) return showErrorSnackBar('请选择你的角色声音')
    const emptyKey = textKeys.find(key => !texts[key])
    if (emptyKey) return showErrorSnackBar(missingTexts[emptyKey])

    await runBusy(this, 'isSubmitting', async () => {
      const isSameAccount = account.watch()
      const uploaded = await this.#uploadPortrait()
      if (!isSameAccount()) return
      if (!uploaded) return showErrorSnackBar('上传角色形象失败')
      const reply = await this.save({
        avatar: uploaded.key,
        requestId: uploaded.requestId,
        name: texts.name.trim(),
        brief: texts.brief.trim(),
        systemPrompt: texts.systemPrompt.trim(),
        modelId: speaker.modelId,
        modelType: speaker.modelType,
        speakerId: speaker.speakerId,
        audioDesc: texts.audioDesc.trim(),
        isPublic,
      })
      if (!isSameAccount()) return
      if (reply.code !== 0) return showErrorSnackBar(reply.msg)
      await this.#giveWayToChat({ actorId: reply.actor.id, audioDescTtsJobId: reply.ttsCloneRequestId })
      showSnackBar(this.savedText)
      eventBus.fire(new AIActorChangeEvent())
    })
  }

  /** The server wants the id of an upload's grant even when the portrait stays. */
  async #uploadPortrait(): Promise<Uploaded | undefined> {
    const { selected } = this.portraits
    if (selected) return upload.picture(OSSPutType.AIActorAvatar, selected.bytes)
    const grant = await HttpApi.getPublishPermission({ ossPutTypes: [OSSPutType.AIActorAvatar] })
    return grant.code === 0 ? { key: '', requestId: grant.requestId } : undefined
  }

  async #giveWayToChat(args: ArgsOf<'/ai_actor_chat'>) {
    // The form stays busy until the chat can open, or a second tap would save again.
    await appNavigator.prefetch('/ai_actor_chat')
    if (!this.mounted) return
    while (!this.isInFront) appNavigator.pop()
    void appNavigator.leaveFor(this, '/ai_actor_chat', args)
  }
}

export class AddAIActorPageState extends ActorFormState<ArgsOf<'/add_ai_actor'>> {
  readonly portraits: Portraits = new Portraits(this, 0)
  readonly longestOpeningLine = 200
  protected readonly savedText = '创建成功'

  override initState() {
    this.selectedSpeaker = this.args.speaker
  }

  get lacksPortrait() {
    return !this.portraits.selected
  }

  protected save(character: Character) {
    return HttpApi.createActor(character)
  }
}

export class EditAIActorPageState extends ActorFormState<ArgsOf<'/edit_ai_actor'>> {
  readonly portraits: Portraits = new Portraits(this, -1)
  readonly lacksPortrait = false
  readonly longestOpeningLine = 50
  protected readonly savedText = '编辑成功'
  @state accessor actor: AIActor | undefined = undefined
  @state accessor isPromptFolded = true

  override initState() {
    void this.getActor()
  }

  async getActor() {
    const reply = await HttpApi.getActor({ actorId: this.args.actorId })
    if (reply.code !== 0) return showErrorSnackBar(reply.msg)
    const { name, descAudio, systemPrompt, brief, speaker, isPublic } = (this.actor = reply.actor)
    this.texts = { name, audioDesc: descAudio?.asrContent ?? '', systemPrompt, brief }
    this.selectedSpeaker = speaker
    this.isPublic = isPublic
  }

  protected save(character: Character) {
    return HttpApi.updateActor({ actorId: this.args.actorId, ...character })
  }
}
