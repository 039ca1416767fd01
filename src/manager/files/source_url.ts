import { OSSPlugin } from '../../channel/oss_plugin'
import { phone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { PushConnectedEvent } from '../../eventbus/events'
import { stopwatch } from '../../model/time'
import { HttpErrorResponse, Network } from '../../net/network'
import type { BaseResponse } from '../../net/response/base_response'
import { longestStandstill } from '../../utils/deadline'
import { DirectoryInfo, getExceptionSaveDirectory } from '../../utils/directory_info'
import { awaited, Lanes, type Wish } from '../../utils/lanes'

// Pictures, voices and videos are named by one text: a file of this phone, a web address, or the key of a stored
// object. Nobody else needs to tell these apart.

/** In seconds: long enough to begin with a file, whose address nobody keeps. */
const validity = 300

const isAddress = (value: string) => /^[a-z][a-z\d+.-]*:/i.test(value)
const isPath = (value: string) => value.startsWith(`${getExceptionSaveDirectory()}/`)

/** Where the phone keeps its copy of something from elsewhere. */
export const cachePath = (value: string) =>
  isAddress(value) ? DirectoryInfo.cacheFilePath(value) : DirectoryInfo.objectCacheFilePath(value)

/** Only ever the cache's copy: a value from the server could name any file. One that stays goes with the cache. */
export async function deleteCachedCopy(value: string) {
  const { files } = phone()
  if (value) await files.delete(cachePath(value)).catch(() => {})
}

/** The file on this phone that `value` means, or nothing when it has to be fetched first. */
export async function localPath(value: string): Promise<string> {
  if (!value) return ''
  const path = isPath(value) ? value : cachePath(value)
  return (await phone().files.exists(path)) ? path : ''
}

/** `seconds` is how long a stored object's address can be used. */
export const remoteUrl = async (value: string, seconds = validity) =>
  isAddress(value) ? value : OSSPlugin.signUrl(seconds, value)

/** An address that can be shown or played at once: of the file when it is here, else of its original. */
export async function sourceUrl(value: string): Promise<string> {
  const path = await localPath(value)
  if (path) return phone().files.url(path)
  return !value || isPath(value) ? '' : remoteUrl(value)
}

/** Hears how much of a file has come, from 0 to 1. An unknown total is negative, and the part then stays 0. */
type OnProgress = (part: number, bytes: { received: number; total: number }) => void

interface Fetching {
  /** Nothing when nobody wanted the file any more before its turn came. */
  end: Promise<BaseResponse | undefined>
  hearers: OnProgress[]
  wishes: Wish[]
}

const running = new Map<string, Fetching>()

export interface FetchedFile {
  /** 0, or why there is no file. */
  code: number
  msg: string
  path: string
  /** There is no such file, or no room for it: asking again is in vain. */
  isFinal?: boolean
}

/**
 * Gives the file on this phone that `value` means, fetched when it is missing, and once for all who ask meanwhile. This
 * is for what somebody waits for: it begins at once.
 */
export const fetchFile = (value: string, onProgress?: OnProgress): Promise<FetchedFile> =>
  fetchInTurn(value, awaited, onProgress)

/** The same for a file that has to wait until its `wish` gives it a turn. */
export async function fetchInTurn(value: string, wish: Wish, onProgress?: OnProgress): Promise<FetchedFile> {
  const known = await localPath(value)
  if (known) return fetched(HttpErrorResponse.success, known)
  if (!value || isPath(value)) return fetched(HttpErrorResponse.ossFileNotFound, '')
  const path = cachePath(value)
  const fetching = running.get(path)
  if (fetching) {
    fetching.wishes.push(wish)
    lanesTo(value).look()
  }
  const { end, hearers } = fetching ?? beginDownload(value, path, wish)
  if (onProgress) hearers.push(onProgress)
  const reply = await end
  if (reply) return fetched(reply, path)
  // The others gave it up just when this wish came.
  return wish.urgency() === undefined
    ? fetched(HttpErrorResponse.downloadError, '')
    : fetchInTurn(value, wish, onProgress)
}

function beginDownload(value: string, path: string, wish: Wish): Fetching {
  const hearers: OnProgress[] = []
  const wishes = [wish]
  let part = 0
  const tell = (received: number, total: number) => {
    // It may have begun anew.
    part = Math.max(part, total > 0 ? received / total : 0)
    for (const hear of hearers) hear(part, { received, total })
  }
  const end = downloadInTurn(value, wishes, tell).finally(() => running.delete(path))
  const fetching = { end, hearers, wishes }
  running.set(path, fetching)
  return fetching
}

const { ossFileExpired, ossFileNotFound, noRoom } = HttpErrorResponse

const fetched = (reply: BaseResponse, path: string): FetchedFile => ({
  code: reply.code,
  msg: reply.msg,
  path: reply.code === 0 ? path : '',
  isFinal: [ossFileExpired, ossFileNotFound, noRoom].includes(reply),
})

/**
 * Under a grant that couldn't be renewed the storage refuses everything, and so it does at an address that was only used
 * after the phone had slept. That says nothing about the file.
 */
export async function aboutFile(answer: Promise<BaseResponse>): Promise<BaseResponse> {
  // Another file may renew it meanwhile.
  const isGrantOld = OSSPlugin.isGrantOld()
  const passed = stopwatch()
  const reply = await answer
  return (isGrantOld || passed() > 1000 * validity) && reply.code === HttpErrorResponse.ossFileExpired.code
    ? HttpErrorResponse.ossUnexpectedError
    : reply
}

/**
 * A browser fetches six files at a time from one host, and lets the others wait, which looks as if nothing came of them.
 * Small ones don't wait for long. Storing one takes as long as fetching the next: the browser needs some in hand.
 */
const filesAtATime = 12
/** Two places are left for what is small, or isn't a file. */
const largeFilesAtATime = 4
const downloads = new Map<string, Lanes>()

type Progress = Parameters<typeof Network.download>[2]

/** Each host has its own, since one may be out of reach for good. All stored objects lie with one. */
function lanesTo(value: string): Lanes {
  const [host = ''] = /^[a-z][a-z\d+.-]*:\/\/[^/]*/i.exec(value) ?? []
  const lanes = downloads.get(host) ?? new Lanes(filesAtATime, largeFilesAtATime)
  downloads.set(host, lanes)
  return lanes
}

let asking: ReturnType<typeof setTimeout> | undefined

/** What somebody sees, or no longer does, may have changed: whatever waits is asked anew how it is wanted. */
export function wishesChanged() {
  asking ??= setTimeout(() => {
    asking = undefined
    for (const lanes of downloads.values()) lanes.look()
  })
}

/** Brings what `value` names into the cache at once. As everywhere in the network, failures are values. */
export const download = async (value: string, onReceiveProgress?: Progress, seconds?: number) =>
  (await downloadInTurn(value, [awaited], onReceiveProgress, seconds)) ?? HttpErrorResponse.downloadError

/** How many push connections there have been. */
let connections = 0
eventBus.on(PushConnectedEvent, () => connections++)

/** In milliseconds: a file of which nothing comes for so long after a new push connection hangs on one that was lost. */
const longestSilence = 5000

/**
 * What failed, though there has been a new push connection since it began, hung on one that was lost, or has only waited in
 * the browser behind others. So it takes its turn once more, and nobody hears of it. Each time it gets longer, or a large
 * file would never come where connections come and go.
 */
async function downloadInTurn(
  value: string,
  wishes: readonly Wish[],
  onReceiveProgress?: Progress,
  seconds = validity,
  silence = longestSilence,
): Promise<BaseResponse | undefined> {
  // Without a network there may be no address, either, which is another failure.
  if (!Network.isNetworkAvailable()) return HttpErrorResponse.network
  let latest = connections
  const reply = await lanesTo(value)
    .take(wishes, async () => {
      latest = connections
      const url = await remoteUrl(value, seconds)
      return aboutFile(Network.download(url, cachePath(value), onReceiveProgress, silence))
    })
    .catch(() => HttpErrorResponse.downloadError)
  const mayHaveHung = latest !== connections && silence < longestStandstill
  return reply === HttpErrorResponse.downloadError && mayHaveHung
    ? downloadInTurn(value, wishes, onReceiveProgress, seconds, 1.5 * silence)
    : reply
}
