import { version } from '../../../package.json'
import type { AndroidInfo, Connectivity, KeyValueStore, Phone } from '../../channel/phone'
import { Channels } from '../channels'
import { Views } from '../views'
import { Databases } from './databases'
import { answerMedia } from './media'
import { PrivateFiles } from './private_files'
import { startServiceWorker } from './start_service_worker'
import { browserViews } from './views'

/** The phone as a page in its browser reaches it. Databases and settings belong to one window, the newest. */
export async function openBrowserPhone(): Promise<Phone> {
  const databases = new Databases()
  let isReplaced = false
  // Each window takes it away from the one before.
  const replaced = navigator.locks
    .request('zelmar newest window', { steal: true }, () => new Promise<void>(() => {}))
    .catch(() => {
      isReplaced = true
      databases.release()
      // Work that was under way ends at its next question to a store, which is nothing to report.
      const passOver = (event: PromiseRejectionEvent) => {
        if (!databases.isRefusal(event.reason)) return
        event.preventDefault()
        event.stopImmediatePropagation()
      }
      addEventListener('unhandledrejection', passOver, { capture: true })
    })
  void startServiceWorker(replaced)
  await databases.start().catch((error: unknown) => {
    if (!isReplaced) throw error
  })
  const files = new PrivateFiles()
  files.keep()
  if (!isReplaced) await files.cleanUp()
  // Without it the browser may drop everything when space gets short. It decides without asking anybody.
  void navigator.storage.persist()
  const channels = new Channels()
  // There is no app store to ask for a review.
  channels.methods.set('review isAvailable', () => false)
  answerMedia(channels, files)
  const views = new Views(channels, files, browserViews)
  return {
    appVersion: version,
    storage: openStorage(() => !isReplaced),
    files,
    connectivity,
    replaced,
    openDatabase: name => databases.open(name),
    putDatabaseAside: name => databases.putAside(name),
    deleteDatabase: name => databases.delete(name),
    androidInfo,
    invoke: (channel, method, args) => channels.invoke(channel, method, args),
    prepare: (...names) => channels.prepare(...names),
    listen: (channel, hear) => channels.listen(channel, hear),
    showView: (...view) => views.show(...view),
  }
}

/** Read once, since settings are asked for while screens are drawn. */
function openStorage(isActive: () => boolean): KeyValueStore {
  const values = new Map(Object.entries<string>(localStorage))
  return {
    get: key => values.get(key),
    set(key, value) {
      values.set(key, value)
      // What this window still thinks must not reach the one that took over.
      if (isActive()) localStorage.setItem(key, value)
    },
  }
}

/** Its `change` also tells of each new estimate of the speed. */
type NetworkInformation = EventTarget & { type?: string }

const connectivity: Connectivity = {
  isOnline: () => navigator.onLine,
  listen(report) {
    const listening = new AbortController()
    const hear = () => report(navigator.onLine)
    for (const event of ['online', 'offline']) addEventListener(event, hear, listening)
    // From a Wi-Fi to the phone's own network there may be no moment without any.
    const { connection } = navigator as { connection?: NetworkInformation }
    let type = connection?.type
    const hearChange = () => {
      const former = type
      type = connection!.type
      // Of the way offline and back the other events tell.
      if (type !== former && type !== 'none' && former !== 'none') hear()
    }
    connection?.addEventListener('change', hearChange, listening)
    hear()
    return () => listening.abort()
  },
}

interface ClientHints {
  getHighEntropyValues(hints: string[]): Promise<{ platform: string; platformVersion: string; model: string }>
}

/** A page learns the release and the model, and neither board nor build. */
async function androidInfo(): Promise<AndroidInfo> {
  const { userAgentData } = navigator as { userAgentData?: ClientHints }
  const hints = await userAgentData?.getHighEntropyValues(['platformVersion', 'model'])
  const isAndroid = hints?.platform === 'Android'
  const sdkInt = isAndroid ? sdkOfRelease(hints.platformVersion) : latestSdk
  return { sdkInt, board: '', id: '', model: hints?.model ?? '' }
}

/** What a desktop browser passes for. */
const latestSdk = 36

export function sdkOfRelease(release: string): number {
  const [major = 0, minor = 0] = release.split('.').map(Number)
  if (major >= 13) return major + 20
  if (major === 12) return minor ? 32 : 31
  if (major === 8) return minor ? 27 : 26
  return major + 19
}
