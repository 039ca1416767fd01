import { phone } from '../../channel/phone'
import { HttpApi } from '../../net/http_api'
import { getExceptionSaveDirectory } from '../../utils/directory_info'
import { fireException } from '../../utils/exceptions'

const longestText = 500

/** The last text that was handed to an upload: the same one isn't sent again. */
let lastText = ''

/** Tells the server of errors that nobody caught. */
export const ExceptionManager = {
  /** Gives whether the server has taken it. */
  async uploadException(text: string): Promise<boolean> {
    if (text === lastText) return false
    lastText = text
    const { code } = await HttpApi.addException({ content: text.slice(0, longestText) })
    return code === 0
  },

  /** The report that an earlier run left behind. */
  async uploadRecentException() {
    const { files } = phone()
    const path = `${getExceptionSaveDirectory()}/exception.txt`
    if (!(await files.exists(path))) return
    const text = await (await files.read(path)).text()
    if (await ExceptionManager.uploadException(text)) await files.delete(path)
  },
}

/** Turns each error that nobody caught into an event; the app goes on. */
export function captureExceptions() {
  addEventListener('error', ({ error, message }) => fireException(error ?? message))
  addEventListener('unhandledrejection', ({ reason }) => fireException(reason))
}
