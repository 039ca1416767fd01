import { phone } from '../channel/phone'
import { eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent, RequestLostEvent, TokenInvalidEvent } from '../eventbus/events'
import { account } from '../model/account'
import { isMap, type JsonMap } from '../model/json'
import { stopwatch } from '../model/time'
import { configuration } from '../utils/configuration'
import { deadline, longestStandstill } from '../utils/deadline'
import { DirectoryInfo } from '../utils/directory_info'
import { decryptByAES } from '../utils/encrypt'
import { isFull } from '../utils/full_phone'
import { PreferenceData } from '../utils/preferences'
import { noteServerTime } from '../utils/server_clock'
import { BaseResponse } from './response/base_response'
import { FailureCode } from './response/failure_code'

export enum HttpRequestType {
  GET,
  POST,
  PATCH,
  PUT,
  DELETE,
}

/** Failures on this side of the connection. Some of them share a code. */
export const HttpErrorResponse = {
  success: new BaseResponse(0, ''),
  network: new BaseResponse(FailureCode.Offline, '似乎与网络断开了'),
  unexpected: new BaseResponse(FailureCode.NoAnswer, '网络似乎断开啦'),
  dataStructure: new BaseResponse(FailureCode.BadAnswer, '返回数据格式错误'),
  ossFileExpired: new BaseResponse(1003, '数据过期'),
  ossFileNotFound: new BaseResponse(1004, '找不到数据'),
  downloadError: new BaseResponse(1005, '数据下载出现错误'),
  /** Only the app itself tells it from `downloadError`: the file isn't fetched in vain again. */
  noRoom: new BaseResponse(1005, '数据下载出现错误'),
  ossUnexpectedError: new BaseResponse(1007, '资源访问异常'),
  httpUrlError: new BaseResponse(1008, '请求路径错误'),
  videoPlayUnexpectedError: new BaseResponse(1008, '视频播放出错'),
  tokenExpired: new BaseResponse(FailureCode.NotSignedIn, '登录过期'),
} as const

/** The server no longer accepts the sign-in token. */
export const isTokenInvalid = ({ code }: BaseResponse) =>
  code === FailureCode.TokenExpired || code === FailureCode.TokenInvalid

/** All that may be asked without a sign-in token. */
const signInPaths = [
  '/login/google_login',
  '/login/apple_login',
  '/login/temp_login',
  '/login/send_login_verify_code',
  '/login/login',
  '/login/send_login_email',
  '/login/email_login',
]

type Progress = (received: number, total: number) => void

/** How a reply is waited for. A dead connection doesn't say so, and keeps others waiting. Times are in milliseconds. */
interface Waiting {
  /** It has failed when nothing comes for so long … */
  patience?: number
  /** … or for so long after a new push connection. */
  silence?: number
  /** Gives it up. */
  end?: AbortSignal
  /** Is called whenever something comes. */
  hear?: () => void
}

let downloads = 0

/** The one way to the server over HTTP. Failures are values: nothing here throws. */
export const Network = {
  isNetworkAvailable: (): boolean => phone().connectivity.isOnline(),

  fullHttpPath: (path: string): string => configuration.apiOrigin + path,

  baseRequestHeader: (): Record<string, string> => ({
    Authorization: PreferenceData.getToken(),
    Platform: 'Android',
    Version: phone().appVersion,
    AppName: configuration.appName,
    LocaleName: configuration.localeName,
  }),

  /** `path` is a complete address with `isFullUrl`. A reply that somebody else's sign-in overtook is a failure. */
  async request(
    path: string,
    data: JsonMap = {},
    isFullUrl = false,
    requestType = HttpRequestType.POST,
    waiting: Waiting = {},
  ): Promise<BaseResponse> {
    if (!Network.isNetworkAvailable()) return HttpErrorResponse.network
    const address = isFullUrl ? path : Network.fullHttpPath(path)
    if (!PreferenceData.isLogin() && !signInPaths.some(signInPath => address.includes(signInPath))) {
      eventBus.fire(new TokenInvalidEvent())
      return HttpErrorResponse.tokenExpired
    }
    const isSameAccount = account.watch()
    const duration = stopwatch()
    try {
      const take = (response: Response, didReceive: () => void) => {
        if (isOurs(address)) noteServerTime(response.headers.get('date'), duration())
        if (!response.ok) throw new Error(`Status ${response.status}`)
        return new Response(withProgress(response, didReceive)).text()
      }
      const token = PreferenceData.getToken()
      const body = await exchange(...requestOf(address, data, requestType), take, waiting)
      if (!isSameAccount()) return HttpErrorResponse.unexpected
      const reply = Network.formatResponse(body, token)
      const isOutdated = isTokenInvalid(reply) && token !== PreferenceData.getToken()
      return isOutdated ? await Network.request(path, data, isFullUrl, requestType, waiting) : reply
    } catch {
      // Whoever ends a request misses nothing.
      if (isOurs(address) && !waiting.end?.aborted) eventBus.fireOnce(new RequestLostEvent())
      return HttpErrorResponse.unexpected
    }
  },

  /**
   * Reads the text of a reply; the data of a successful one is encrypted. The refusal of a token ends the sign-in, but not
   * of an old one: it ends once the new one is used, which may overtake a request.
   */
  formatResponse(body: string, token = PreferenceData.getToken()): BaseResponse {
    let response: BaseResponse
    try {
      response = readEnvelope(JSON.parse(body))
    } catch {
      return HttpErrorResponse.dataStructure
    }
    if (isTokenInvalid(response) && token === PreferenceData.getToken())
      eventBus.fire(new TokenInvalidEvent())
    return response
  },

  /** Fetches a file into place; there is never half a file at `targetPath`. `silence` is that of `Waiting`. */
  async download(
    url: string,
    targetPath: string,
    onReceiveProgress?: Progress,
    silence?: number,
  ): Promise<BaseResponse> {
    if (!Network.isNetworkAvailable()) return HttpErrorResponse.network
    const { files } = phone()
    const temporaryPath = `${DirectoryInfo.downloadTempPath}/${Date.now()}_${downloads++}.temp`
    try {
      const take = async (response: Response, didReceive: () => void) => {
        if (response.status !== 200) return storageFailure(response) ?? HttpErrorResponse.downloadError
        const report: Progress = (received, total) => {
          didReceive()
          onReceiveProgress?.(received, total)
        }
        await files.write(temporaryPath, withProgress(response, report))
        await files.createDirectory(targetPath.slice(0, targetPath.lastIndexOf('/')))
        await files.move(temporaryPath, targetPath)
        return HttpErrorResponse.success
      }
      return await exchange(url, { headers: headersFor(url) }, take, { silence })
    } catch (error) {
      await files.delete(temporaryPath).catch(() => {})
      return isFull(error) ? HttpErrorResponse.noRoom : HttpErrorResponse.downloadError
    }
  },

  /** Whether a file's address answers. Only the headers are fetched, for the file may be a long video. */
  async checkWrongUrl(url: string): Promise<BaseResponse> {
    if (!Network.isNetworkAvailable()) return HttpErrorResponse.network
    try {
      return await exchange(url, { headers: headersFor(url) }, response => {
        if (response.status === 200) return HttpErrorResponse.success
        return storageFailure(response) ?? HttpErrorResponse.httpUrlError
      })
    } catch {
      return HttpErrorResponse.httpUrlError
    }
  },
}

const isOurs = (address: string) => address.startsWith(`${configuration.apiOrigin}/`)

/** The token goes to our own server and nobody else. */
const headersFor = (address: string): Record<string, string> =>
  isOurs(address) ? Network.baseRequestHeader() : {}

function requestOf(address: string, data: JsonMap, requestType: HttpRequestType): [string, RequestInit] {
  const method = HttpRequestType[requestType]
  const headers = headersFor(address)
  if (requestType !== HttpRequestType.GET) {
    const body = JSON.stringify(data)
    return [address, { method, headers: { ...headers, 'content-type': 'application/json' }, body }]
  }
  const url = new URL(address)
  for (const [key, value] of Object.entries(data)) url.searchParams.append(key, String(value))
  return [url.href, { method, headers }]
}

/** Gives what `take` makes of a reply; the rest of that isn't fetched. */
async function exchange<Result>(
  address: string,
  request: RequestInit,
  take: (response: Response, didReceive: () => void) => Result | Promise<Result>,
  { patience = longestStandstill, silence = patience, end, hear }: Waiting = {},
): Promise<Result> {
  const abort = new AbortController()
  const giveUp = () => abort.abort()
  const standstill = deadline(patience, giveUp)
  const stopListening = eventBus.on(PushConnectedEvent, () => standstill.hurry(silence))
  end?.addEventListener('abort', giveUp)
  try {
    const response = await fetch(address, { ...request, signal: abort.signal })
    standstill.putOff()
    return await take(response, () => {
      standstill.putOff()
      hear?.()
    })
  } finally {
    stopListening()
    standstill.cancel()
    abort.abort()
  }
}

function readEnvelope(json: unknown): BaseResponse {
  if (!isMap(json) || !Number.isInteger(json.code)) throw new Error('Not a reply')
  const code = json.code as number
  const data: unknown = code === 0 ? JSON.parse(decryptByAES(String(json.data))) : json.data
  return new BaseResponse(code, typeof json.msg === 'string' ? json.msg : '', data)
}

/** What the object storage means by refusing; nothing when the reply is somebody else's. */
function storageFailure({ ok, status, headers }: Response): BaseResponse | undefined {
  if (ok || !headers.get('server')?.includes('AliyunOSS')) return undefined
  if (status === 403) return HttpErrorResponse.ossFileExpired
  if (status === 404) return HttpErrorResponse.ossFileNotFound
  return HttpErrorResponse.ossUnexpectedError
}

function withProgress({ body, headers }: Response, report: Progress) {
  if (!body) return new Uint8Array()
  const total = Number(headers.get('content-length') ?? -1)
  let received = 0
  return body.pipeThrough(
    new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
      transform(chunk, controller) {
        received += chunk.length
        report(received, total)
        controller.enqueue(chunk)
      },
    }),
  )
}
