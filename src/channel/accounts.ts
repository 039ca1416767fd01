import { text } from '../model/json'
import { methodChannel, shape } from './method_channel'

const call = methodChannel('accounts')

/** An account with somebody else, who vouches for it by the tokens. */
export interface ForeignAccount {
  email: string
  fullName: string
  accessToken: string
  identityToken: string
}

/** Lets the user choose one. When he doesn't, there is no identity token. */
export const chooseAccount = (provider: 'google' | 'apple'): Promise<ForeignAccount> =>
  call('choose', shape({ email: text(), fullName: text(), accessToken: text(), identityToken: text() }), {
    provider,
  })
