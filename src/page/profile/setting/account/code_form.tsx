import type { ComponentChildren } from 'preact'
import { SendCodeButton } from '../../../../widget/send_code_button'
import { LimitedField, type LimitedFieldProps } from '../../../../widget/text/limited_field'
import { Spinner } from '../../../../widget/waiting/spinner'
import { SettingFrame } from '../setting_frame'
import styles from './account.module.css'
import type { CodeFormState, IdentityCheckState } from './code_states'

interface NumberFieldProps extends Pick<LimitedFieldProps, 'limit' | 'value' | 'onChange'> {
  hint: string
  /** With it, the button that asks for the code stands at the field's end. */
  asksFor?: CodeFormState<unknown>
}

export const NumberField = ({ asksFor, ...field }: NumberFieldProps) => (
  <div class={styles.box}>
    <LimitedField {...field} label={field.hint} inputMode="numeric" dropsBlanks />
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
    <NumberField
      hint="验证码"
      limit={codeLength}
      value={state.code}
      onChange={code => (state.code = code)}
      asksFor={state}
    />
  </CodeForm>
)
