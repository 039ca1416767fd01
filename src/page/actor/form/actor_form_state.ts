import { whatHolds } from '../../../answers/look_up'
import { eventBus } from '../../../eventbus/event_bus'
import { AIActorChangeEvent } from '../../../eventbus/events'
import { upload } from '../../../manager/files/upload'
import { addressOf } from '../../../manager/settings/prefs_ai_speaker_setting'
import { account } from '../../../model/account'
import type { AIActor } from '../../../model/ai_actor'
import type { AISpeaker } from '../../../model/ai_speaker'
import { OSSPutType } from '../../../model/enum/enums'
import { appNavigator, type Route } from '../../../navigation/navigator'
import { PageState, state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import { FailureCode, isUnanswered } from '../../../net/response/failure_code'
import type { GetAIActorResponse } from '../../../net/response/actor_responses'
import { showErrorSnackBar, showSnackBar } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { BottomMenuAction, showBottomMenu } from '../../../widget/dialogs/bottom_menu'
import { actorChanges, type EditedActor } from '../own_actors'
import { type Portrait, Portraits } from './portraits'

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
type Saved = { code: 0; actor: AIActor; ttsCloneRequestId: string } | { code: FailureCode; msg: string }

/** What the reply would have told that was lost. */
const savedAs = (actor: AIActor): Saved => ({
  code: 0,
  actor,
  ttsCloneRequestId: actor.descAudio?.id ?? '',
})

/** What creating and editing an actor have in common. Everything can be changed at any time, also while it saves. */
export abstract class ActorFormState<Args = unknown> extends PageState<Args> {
  /** Replaced by each keystroke. The field that it went into draws itself. */
  texts: Record<TextKey, string> = { name: '', audioDesc: '', systemPrompt: '', brief: '' }
  @state accessor selectedSpeaker: AISpeaker | undefined = undefined
  /** Everybody may chat with it until something else is known. */
  @state accessor isPublic: boolean | undefined = undefined
  /** From the first try on, what is missing is marked. */
  @state accessor hasSubmitted = false
  @state accessor isSubmitting = false

  abstract readonly portraits: Portraits
  abstract readonly lacksPortrait: boolean
  readonly longestOpeningLine = 200
  protected abstract readonly savedText: string
  protected abstract save(character: Character): Promise<Saved>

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
    const { selectedSpeaker: speaker, texts, isPublic = true } = this
    const { selected: portrait } = this.portraits
    if (this.lacksPortrait) return showErrorSnackBar('请添加你的角色形象')
    if (!speaker) return showErrorSnackBar('请选择你的角色声音')
    const emptyKey = textKeys.find(key => !texts[key])
    if (emptyKey) return showErrorSnackBar(missingTexts[emptyKey])

    await runBusy(this, 'isSubmitting', async () => {
      const isSameAccount = account.watch()
      const described = {
        name: texts.name.trim(),
        brief: texts.brief.trim(),
        systemPrompt: texts.systemPrompt.trim(),
        audioDesc: texts.audioDesc.trim(),
        isPublic,
      }
      const reply = await this.change({ ...described, speaker }, async () => {
        const uploaded = await uploadPortrait(portrait)
        if (!isSameAccount()) return undefined
        if (!uploaded) showErrorSnackBar('上传角色形象失败')
        return uploaded && this.save({ ...uploaded, ...described, ...addressOf(speaker) })
      })
      if (!reply || !isSameAccount()) return
      if (reply.code !== 0) return showErrorSnackBar(reply.msg)
      await this.#giveWayToChat({ actorId: reply.actor.id, audioDescTtsJobId: reply.ttsCloneRequestId })
      showSnackBar(this.savedText)
      eventBus.fire(new AIActorChangeEvent())
    })
  }

  /** Sends what an actor is to be. One that exists is shown and edited so from then on. */
  protected change(_: Partial<EditedActor>, send: () => Promise<Saved | undefined>) {
    return send()
  }

  async #giveWayToChat(args: ArgsOf<'/ai_actor_chat'>) {
    // The form stays busy until the chat can open, or a second tap would save again.
    await appNavigator.prefetch('/ai_actor_chat')
    if (!this.mounted) return
    while (!this.isInFront) appNavigator.pop()
    // The form may have been opened from the actor's chat, which shows it as it was.
    const { open } = appNavigator
    const oldChat = open.findIndex(route => isChatWith(args.actorId, route))
    if (oldChat >= 0) for (const route of open.slice(oldChat, -1)) appNavigator.remove(route)
    void appNavigator.leaveFor(this, '/ai_actor_chat', args)
  }
}

const isChatWith = (actorId: string, { name, args }: Route) =>
  name === '/ai_actor_chat' && (args as ArgsOf<typeof name>).actorId === actorId

/** The server wants the id of an upload's grant even when the portrait stays. */
async function uploadPortrait(portrait: Portrait | undefined) {
  const type = OSSPutType.AIActorAvatar
  if (!portrait) {
    const grant = await HttpApi.getPublishPermission({ ossPutTypes: [type] })
    return grant.code === 0 ? { avatar: '', requestId: grant.requestId } : undefined
  }
  const uploaded = await upload.picture(type, portrait.bytes)
  return uploaded && { avatar: uploaded.key, requestId: uploaded.requestId }
}

/** The newest actor of this name, or `otherwise`. */
async function findOwn(name: string, otherwise: Saved): Promise<Saved> {
  const reply = await HttpApi.getUserActors({ page: 1 })
  if (reply.code !== 0) return reply
  const actor = reply.actors.find(own => own.name === name)
  return actor ? savedAs(actor) : otherwise
}

export class AddAIActorPageState extends ActorFormState<ArgsOf<'/add_ai_actor'>> {
  readonly portraits: Portraits = new Portraits(this, 0)
  protected readonly savedText = '创建成功'
  #first: Character | undefined

  override initState() {
    this.selectedSpeaker = this.args.speaker
  }

  get lacksPortrait() {
    return !this.portraits.selected
  }

  /** The user can't delete an actor, so that one form never makes two: further tries go on with the first one's grant. */
  protected async save(character: Character): Promise<Saved> {
    const first = (this.#first ??= character)
    const { avatar, requestId, name } = first
    const reply = await HttpApi.createActor({ ...character, avatar, requestId })
    const made = reply.code === FailureCode.GrantUsed ? await findOwn(name, reply) : reply
    if (made.code !== 0) {
      if (!isUnanswered(made)) this.#first = undefined
      return made
    }
    // It is as the form was at the first try.
    return first === character ? made : HttpApi.updateActor({ ...character, actorId: made.actor.id })
  }
}

export class EditAIActorPageState extends ActorFormState<ArgsOf<'/edit_ai_actor'>> {
  readonly portraits: Portraits = new Portraits(this, -1)
  readonly lacksPortrait = false
  protected readonly savedText = '编辑成功'
  @state accessor actor: AIActor | undefined = undefined
  @state accessor isPromptFolded = true

  override initState() {
    void this.getActor()
  }

  /** Fills in what the user hasn't entered by then. */
  getActor() {
    const { mark } = actorChanges
    const take = (reply: GetAIActorResponse) => {
      const actor = actorChanges.applyTo(reply.actor, mark)
      const { name, systemPrompt, brief, audioDesc = actor.descAudio?.asrContent ?? '' } = actor
      const loaded = { name, audioDesc, systemPrompt, brief }
      for (const key of textKeys) if (!this.texts[key]) this.write(key, loaded[key])
      this.selectedSpeaker ??= actor.speaker
      this.isPublic ??= actor.isPublic
      this.actor = actor
    }
    const { actorId } = this.args
    return this.learn(HttpApi.getActor, { actorId }, take, ({ msg }) => showErrorSnackBar(msg))
  }

  protected override change(fields: Partial<EditedActor>, send: () => Promise<Saved | undefined>) {
    const { actorId } = this.args
    const ask = () => HttpApi.getActor({ actorId })
    const held = whatHolds(actorChanges, actorId, ask, ({ actor }) => {
      eventBus.fire(new AIActorChangeEvent())
      const { name, brief, systemPrompt, isPublic } = actor
      return { name, brief, systemPrompt, isPublic }
    })
    return actorChanges.save(actorId, fields, send, held)
  }

  protected async save(character: Character): Promise<Saved> {
    const { actorId } = this.args
    const reply = await HttpApi.updateActor({ actorId, ...character })
    if (reply.code !== FailureCode.GrantUsed) return reply
    const present = await HttpApi.getActor({ actorId })
    return present.code === 0 ? savedAs(present.actor) : present
  }
}
