import { page } from '../../../../navigation/page_state'
import { CodeForm, IdentityCheck, NumberField } from './code_form'
import {
  changeCodeLength,
  ChangePhoneNumberPageState,
  ChangePhoneNumberVerifyPageState,
  phoneNumberLengths,
} from './code_states'

const title = '修改手机号'

export const ChangePhoneNumberVerifyPage = page(ChangePhoneNumberVerifyPageState, ({ state }) => (
  <IdentityCheck state={state} title={title} action="下一步" codeLength={changeCodeLength} />
))

export const ChangePhoneNumberPage = page(ChangePhoneNumberPageState, ({ state }) => (
  <CodeForm state={state} title={title} heading="绑定新的手机号" action="绑定">
    <NumberField
      hint="手机号"
      limit={phoneNumberLengths.longest}
      value={state.phoneNumber}
      onChange={text => (state.phoneNumber = text)}
      asksFor={state}
    />
    <NumberField
      hint="验证码"
      limit={changeCodeLength}
      value={state.code}
      onChange={text => (state.code = text)}
    />
  </CodeForm>
))
