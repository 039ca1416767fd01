import type { ComponentChildren } from 'preact'
import { SendCodeButton } from '../../../../widget/send_code_button'
import { Spinner } from '../../../../widget/waiting/spinner'
import { SettingFrame } from '../setting_frame'
import styles from './account.module.css'
import type { CodeFormState, IdentityCheckState } from './code_states'

interface NumberFieldProps {
  hint: string
  maxLength: number
  onInput: (text: string) => void
  /** With it, the button that asks for the code stands at the field's end. */
  asksFor?: CodeFormState<unknown>
}

export const NumberField = ({ hint, maxLength, onInput, asksFor }: NumberFieldProps) => (
  <div class={styles.box}>
    <input
      inputMode="numeric"
      aria-label={hint}
      placeholder={hint}
      maxLength={maxLength}
      onInput={event => onInput(event.currentTarget.value)}
    />
    {asksFor && <SendCodeButton state={asksFor.codeButton} onTap={() => void asksFor.requestCode()} />}
  </div>
)

interface CodeFormProps {
  state: CodeFormState<unknown>
  title: string
  heading: string
  action: string
  children: ComponentChildren
}

export const CodeForm = ({ state, title, heading, action, children }: CodeFormProps) => (
  <SettingFrame state={state} title={title} look="white">
    <div class={styles.form}>
      <h2>{heading}</h2>
      {children}
      <button class={styles.redButton} onClick={() => void state.submit()}>
        {action}
      </button>
    </div>
  </SettingFrame>
)

interface IdentityCheckProps extends Pick<CodeFormProps, 'title' | 'action'> {
  state: IdentityCheckState
  codeLength: number
}

export const IdentityCheck = ({ state, codeLength, ...texts }: IdentityCheckProps) => (
  <CodeForm state={state} heading="请先验证身份" {...texts}>
    <div class={styles.box}>
      {state.loginInfo ? (
        <span class={styles.bound}>{state.loginInfo.phoneNumber + state.loginInfo.email}</span>
      ) : (
        <Spinner size={15} color="var(--ink-half)" track="var(--line)" />
      )}
    </div>
    <NumberField hint="验证码" maxLength={codeLength} onInput={code => (state.code = code)} asksFor={state} />
  </CodeForm>
)
