const bytes = (text: string) => new TextEncoder().encode(text)

/**
 * What the app must know to find and understand its server. Set at build time (`VITE_…`), so that one build
 * serves one server; the sandbox uses the same values.
 */
const env = import.meta.env ?? {}
/** Written as in all other addresses, with which it is compared: without the usual port or a slash at its end. */
const server = env.VITE_SERVER && new URL(env.VITE_SERVER).href.replace(/\/$/u, '')
const origin = server ?? globalThis.location?.origin ?? 'http://127.0.0.1:8080'

export const configuration = {
  /** Scheme, host and port of the API, to which request paths are appended. */
  apiOrigin: origin,
  /** Where the push broker listens for MQTT over a WebSocket. */
  brokerUrl: env.VITE_BROKER ?? `${origin.replace(/^http/, 'ws')}/mqtt`,
  appName: env.VITE_APP_NAME ?? 'zelmar',
  localeName: env.VITE_LOCALE_NAME ?? 'zh_CN',
  /** What a user agrees to, and where he can turn to. */
  userAgreementUrl: env.VITE_USER_AGREEMENT ?? '/user_agreement.html',
  privacyPolicyUrl: env.VITE_PRIVACY_POLICY ?? '/privacy_policy.html',
  feedbackEmail: env.VITE_FEEDBACK_EMAIL ?? 'feedback@zelmar.example',
  legalNotice: env.VITE_LEGAL_NOTICE ?? 'zelmar 版权所有\nCopyright © zelmar. All Rights Reserved.',
  /** What the service account is called among the user's friends. */
  feedbackContactName: env.VITE_FEEDBACK_CONTACT ?? '意见反馈',
  /** The app's page in a store, where it can be rated. */
  storeUrl: env.VITE_STORE_URL ?? 'https://store.zelmar.example/',
  /** 32 and 16 bytes, the same as the server's. */
  cipherKey: bytes(env.VITE_CIPHER_KEY ?? 'zelmar-development-cipher-key-32'),
  cipherVector: bytes(env.VITE_CIPHER_VECTOR ?? 'zelmar-dev-iv-16'),
}
