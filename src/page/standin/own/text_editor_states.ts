import { silently } from '../../../answers/look_up'
import { beyondScreen, ResultWait } from '../../../answers/result_wait'
import { SetAIStandInSettingsResultEvent } from '../../../eventbus/events'
import { changeByJob } from '../../../manager/account/stand_in_changes'
import { addressOf } from '../../../manager/settings/prefs_ai_speaker_setting'
import { account } from '../../../model/account'
import type { AISpeaker } from '../../../model/ai_speaker'
import type { AIStandInSetting } from '../../../model/ai_stand_in'
import { Audio } from '../../../model/audio'
import { appNavigator } from '../../../navigation/navigator'
import { state } from '../../../navigation/page_state'
import type { ArgsOf } from '../../../navigation/route_types'
import { HttpApi } from '../../../net/http_api'
import type { Reply } from '../../../net/http_api/endpoint'
import type { AISpeakerResponse } from '../../../net/response/speaker_responses'
import { showToast } from '../../../utils/message'
import { runBusy } from '../../../utils/run_busy'
import { TurnsByKey } from '../../../utils/turns'
import { TextEditorState } from '../../../widget/editor/editor_state'
import { resultOf } from '../job_outcome'

/** In milliseconds. */
const longestEdit = 60_000

/** By user: the results of these jobs can't be told apart, so that each waits for the one before. */
const jobs = new TurnsByKey()

/** The texts of a stand-in that can be edited. Lengths are in code units. */
const fields = {
  name: { label: '名称', action: '完成', least: 2, most: 15, lines: 3, timeoutText: '更新AI分身姓名超时' },
  desc: { label: '设定', action: '完成', least: 10, most: 500, lines: 20, timeoutText: '更新AI分身设定超时' },
  audioDesc: {
    label: '开场白',
    action: '确定',
    least: 10,
    most: 200,
    lines: 10,
    timeoutText: '更新AI分身语音开场白超时',
  },
}

interface Edit {
  /** The stand-in's. */
  id: string
  /** What the edit makes of it. */
  fields: Partial<AIStandInSetting>
  request: () => Promise<Reply>
}

/** Sends one text as a job, which goes on when the editor is left. */
export abstract class SettingEditorState<Args> extends TextEditorState<Args> {
  abstract readonly field: (typeof fields)['name']
  readonly #job = new ResultWait(beyondScreen, SetAIStandInSettingsResultEvent)

  protected abstract editTo(text: string): Edit

  async finish() {
    const { least, most } = this.field
    if (this.text.length < least) return showToast(`请填写至少${least}个字`)
    if (this.text.length > most) return showToast(`最多填写${most}字`)
    const result = await runBusy(this, 'isBusy', () => this.#save(this.editTo(this.text)))
    if (result && this.mounted) this.pop()
  }

  #save({ id, fields, request }: Edit) {
    const isSameAccount = account.watch()
    return changeByJob(id, fields, () =>
      jobs.take(account.loginUserId, async () => {
        if (!isSameAccount()) return undefined
        const outcome = await this.#job.run({ request, timeout: longestEdit })
        return isSameAccount() ? resultOf(outcome, this.field.timeoutText) : undefined
      }),
    )
  }
}

export class NameEditorState extends SettingEditorState<ArgsOf<'/editAIStandInSettingName'>> {
  readonly field = fields.name

  protected get initialText() {
    return this.args.name
  }

  protected editTo(name: string) {
    const request = () => HttpApi.setAIStandInSettingName({ name })
    return { id: this.args.id, fields: { name }, request }
  }
}

export class DescEditorState extends SettingEditorState<ArgsOf<'/editAIStandInSettingDesc'>> {
  readonly field = fields.desc

  protected get initialText() {
    return this.args.settingDesc
  }

  protected editTo(settingDesc: string) {
    const request = () => HttpApi.setAIStandInSettingDesc({ settingDesc })
    return { id: this.args.id, fields: { settingDesc }, request }
  }
}

export class AudioDescEditorState extends SettingEditorState<ArgsOf<'/editAIStandInSettingAudioDesc'>> {
  readonly field = fields.audioDesc
  /** Who speaks the opening line. */
  @state accessor speaker: AISpeaker | undefined = undefined

  protected get initialText() {
    return this.args.settings.descAudio?.asrContent ?? ''
  }

  override initState() {
    super.initState()
    void this.loadAISpeaker()
  }

  loadAISpeaker() {
    const { modelId, modelType, speakerId } = this.args.settings
    // The user may have picked another one meanwhile.
    const take = ({ speaker }: AISpeakerResponse) => (this.speaker ??= speaker)
    return this.learn(HttpApi.getSpeaker, { modelId, modelType, speakerId }, take, silently)
  }

  async pickSpeaker() {
    this.speaker = (await appNavigator.push('/ai_stand_in_speaker_selector')) ?? this.speaker
  }

  override async finish() {
    if (this.speaker) await super.finish()
    else showToast('请选择声音')
  }

  protected editTo(audioDesc: string) {
    const address = addressOf(this.speaker!)
    const request = () => HttpApi.setAIStandInSettingAudio({ ...address, audioDesc })
    // It can be heard once the server has spoken it.
    const descAudio = Audio.of({ asrContent: audioDesc })
    return { id: this.args.settings.id, fields: { ...address, descAudio }, request }
  }
}
