import { useLayoutEffect } from 'preact/hooks'
import styles from './send_code_button.module.css'
import { SendCodeState, type SendCodeButtonState } from './send_code_state'
import { Spinner } from './waiting/spinner'
import { useRedraw } from './use_event'

/** Asks for a verification code, at the right end of the field for it. */
export function SendCodeButton({ state, onTap }: { state: SendCodeButtonState; onTap: () => void }) {
  const redraw = useRedraw()
  useLayoutEffect(() => {
    state.changed = redraw
    return () => void (state.changed = () => {})
  }, [state])
  return (
    <button
      type="button"
      class={styles.button}
      data-state={SendCodeState[state.state]}
      disabled={state.state !== SendCodeState.Clickable}
      aria-label="获取验证码"
      onClick={onTap}
    >
      {state.state === SendCodeState.Clickable && '获取验证码'}
      {state.state === SendCodeState.Loading && <Spinner size={16} color="#000" track="var(--text-hint)" />}
      {state.state === SendCodeState.CountDown && `${state.seconds} s`}
    </button>
  )
}
