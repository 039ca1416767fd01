import type { ComponentChildren } from 'preact'
import { page } from '../../../navigation/page_state'
import { Header } from '../../../widget/avatars/header'
import { BackBar } from '../../../widget/back_arrow'
import { BusyBox } from '../../../widget/waiting/busy_box'
import { Glyph } from '../../../widget/icons/glyph'
import { Chevron, SubItem } from '../../../widget/setting_rows'
import { LimitedField } from '../../../widget/text/limited_field'
import { useRedraw } from '../../../widget/use_event'
import shared from '../actor.module.css'
import styles from './actor_form.module.css'
import {
  type ActorFormState,
  AddAIActorPageState,
  EditAIActorPageState,
  type TextKey,
} from './actor_form_state'
import { FirstPortraits, NewPortraits } from './portrait_section'

export const AddAIActorPage = page(AddAIActorPageState, ({ state }) => (
  <ActorForm state={state} title="创建AI角色" submitText="创建">
    <Label text="角色形象" isMissing={state.hasSubmitted && state.lacksPortrait} />
    <FirstPortraits portraits={state.portraits} />
  </ActorForm>
))

export const EditAIActorPage = page(EditAIActorPageState, ({ state }) => (
  <ActorForm state={state} title="编辑AI角色" submitText="修改">
    <h2 class={styles.label}>角色形象</h2>
    <NewPortraits state={state} />
  </ActorForm>
))

/** The heading of a section that has to be filled. */
const Label = ({ text, isMissing }: { text: string; isMissing: boolean }) => (
  <h2 class={styles.label}>
    {text}
    <span
      class={styles.required}
      data-missing={isMissing}
      role="img"
      aria-label={isMissing ? '未填写' : '必填'}
    >
      <Glyph name="asterisk" size={12} />
    </span>
  </h2>
)

interface TextSectionFields {
  key: TextKey
  label: string
  hint: string
  limit: number
  maxLines?: number
}

const textSections = ({ longestOpeningLine }: ActorFormState): TextSectionFields[] => [
  { key: 'name', label: '角色昵称', hint: '给你的角色命名', limit: 20 },
  {
    key: 'audioDesc',
    label: '语音开场白',
    hint: '给你的角色设置语音开场白',
    limit: longestOpeningLine,
    maxLines: 2,
  },
  {
    key: 'systemPrompt',
    label: '角色设定',
    hint: '给你的角色添加设定，其他用户无法看到',
    limit: 500,
    maxLines: 2,
  },
  {
    key: 'brief',
    label: '对外简介',
    hint: '为你的角色添加对外简介，不影响对话体验',
    limit: 200,
    maxLines: 2,
  },
]

function TextSection({ state, section }: { state: ActorFormState; section: TextSectionFields }) {
  // A keystroke draws only this, and not the form.
  const redraw = useRedraw()
  const { key, ...field } = section
  const write = (text: string) => {
    state.write(key, text)
    redraw()
  }
  return (
    <div>
      <Label text={field.label} isMissing={state.hasSubmitted && !state.texts[key]} />
      <label class={styles.box}>
        <LimitedField {...field} minLines={field.maxLines} value={state.texts[key]} onChange={write} />
      </label>
    </div>
  )
}

interface ActorFormProps {
  state: ActorFormState
  title: string
  submitText: string
  /** The portrait's section. */
  children: ComponentChildren
}

function ActorForm({ state, title, submitText, children }: ActorFormProps) {
  const { selectedSpeaker: speaker, hasSubmitted } = state
  return (
    <main class={shared.page}>
      <BackBar
        onBack={() => state.pop()}
        title={title}
        actions={
          <button class={shared.barButton} onClick={() => void state.submit()}>
            {submitText}
          </button>
        }
      />
      <div class={shared.scroller}>
        <div class={styles.card}>
          {children}
          <Label text="角色声音" isMissing={hasSubmitted && !speaker} />
          <button class={styles.voice} onClick={() => void state.chooseSpeaker()}>
            <Header avatar={speaker?.avatarThumbnail ?? ''} size={35} borderWidth={1} />
            <span class={styles.voiceName}>{speaker?.name ?? '未选择'}</span>
            <Chevron />
          </button>
          {textSections(state).map(section => (
            <TextSection key={section.key} {...{ state, section }} />
          ))}
        </div>
        <div class={styles.visibility}>
          <SubItem
            title="权限设置"
            subText={state.isPublic === false ? '仅自己可见' : '公开可聊'}
            borderRadius="10px"
            onTap={() => void state.chooseVisibility()}
          />
        </div>
      </div>
      {state.isSubmitting && <BusyBox />}
    </main>
  )
}
