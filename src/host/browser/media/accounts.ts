import { configuration } from '../../../utils/configuration'

/** How often to look whether the window has closed. A choice that closes it can arrive a moment later. */
const interval = 300
const nobody = { email: '', fullName: '', accessToken: '', identityToken: '' }

export const open = () => ({
  /** Lets the user choose an account at Google or Apple, in a window of theirs. Without a choice all is empty. */
  choose: ({ provider }: { provider: string }): Promise<typeof nobody> =>
    new Promise((resolve, reject) => {
      const { origin } = new URL(configuration.apiOrigin)
      const query = new URLSearchParams({ provider, origin: location.origin }).toString()
      const chooser = window.open(`${origin}/login/choose_account?${query}`, '_blank', 'popup')
      if (!chooser) return reject(new Error('登录窗口被浏览器拦截，请允许弹出窗口后重试'))
      const finish = (account: typeof nobody) => {
        clearInterval(look)
        removeEventListener('message', hear)
        resolve(account)
      }
      const hear = ({ source, origin: sender, data }: MessageEvent<typeof nobody>) => {
        if (source === chooser && sender === origin) finish({ ...nobody, ...data })
      }
      let wasClosed = false
      const look = setInterval(() => {
        if (wasClosed) finish(nobody)
        wasClosed = chooser.closed
      }, interval)
      addEventListener('message', hear)
    }),
})
