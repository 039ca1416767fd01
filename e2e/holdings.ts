// What the running app holds on to, counted from outside.
import type { Page } from 'playwright-core'

declare global {
  var held: Record<'timers' | 'objectUrls', Set<unknown>> & { tracks: MediaStreamTrack[] }
}

/** Runs in the app, before it starts. */
export function noteHoldings() {
  const [timers, objectUrls] = [new Set(), new Set()]
  globalThis.held = { timers, objectUrls, tracks: [] }

  // oxlint-disable-next-line typescript/unbound-method -- they need no `this`
  const { setTimeout, setInterval, clearTimeout } = window
  const clear = (id?: number) => {
    timers.delete(id)
    clearTimeout(id)
  }
  Object.assign(window, {
    setTimeout(act: () => void, delay?: number) {
      const id = setTimeout(() => {
        timers.delete(id)
        act()
      }, delay)
      timers.add(id)
      return id
    },
    setInterval(act: () => void, delay?: number) {
      const id = setInterval(act, delay)
      timers.add(id)
      return id
    },
    clearTimeout: clear,
    clearInterval: clear,
  })

  const [create, revoke] = [URL.createObjectURL.bind(URL), URL.revokeObjectURL.bind(URL)]
  URL.createObjectURL = object => {
    const url = create(object)
    objectUrls.add(url)
    return url
  }
  URL.revokeObjectURL = url => {
    objectUrls.delete(url)
    revoke(url)
  }

  const { mediaDevices } = navigator
  const open = mediaDevices.getUserMedia.bind(mediaDevices)
  mediaDevices.getUserMedia = async wishes => {
    const stream = await open(wishes)
    held.tracks.push(...stream.getTracks())
    return stream
  }
}

/** Cameras and microphones. */
export const openDevices = (page: Page) =>
  page.evaluate(() => held.tracks.filter(({ readyState }) => readyState === 'live').length)

/** Counts what is left once the garbage has been collected. Nodes count also when they have left the document. */
export async function holdings(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters')
  // The bus, the navigator and the phone's channels all keep their hearers in sets.
  const prototype = await session.send('Runtime.evaluate', { expression: 'Set.prototype' })
  const sets = await session.send('Runtime.queryObjects', { prototypeObjectId: prototype.result.objectId! })
  const hearers = await session.send('Runtime.callFunctionOn', {
    objectId: sets.objects.objectId,
    functionDeclaration: `function () {
      return this.flatMap(set => [...set]).filter(entry => typeof entry === 'function').length
    }`,
  })
  await session.detach()
  return {
    nodes,
    listeners: jsEventListeners,
    subscriptions: Number(hearers.result.value),
    workers: page.workers().length,
    ...(await page.evaluate(() => ({ timers: held.timers.size, objectUrls: held.objectUrls.size }))),
  }
}
