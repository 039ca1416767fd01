const name = 'zelmar active window'

/**
 * Databases and settings belong to one window at a time, the newest. Resolves with true when they are this one's,
 * with false when a newer window overtook it before that. `handOver` is called when a newer one asks, which then
 * waits until it's done.
 */
export function becomeActiveWindow(handOver: () => Promise<void>): Promise<boolean> {
  // Two windows restored in the same millisecond must still agree on which is newer.
  const age = Date.now() + Math.random()
  const channel = new BroadcastChannel(name)
  const noLongerWaiting = new AbortController()
  const handedOver = new Promise<void>((resolve, reject) => {
    channel.onmessage = ({ data: other }: MessageEvent<number>) => {
      // An older one that still waits learns in this way that it has been overtaken.
      if (other < age) return channel.postMessage(age)
      channel.close()
      noLongerWaiting.abort()
      handOver().then(resolve, reject)
    }
  })
  channel.postMessage(age)
  return new Promise((resolve, reject) => {
    const { signal } = noLongerWaiting
    const request = navigator.locks.request(name, { signal }, () => {
      resolve(true)
      return handedOver
    })
    request.catch((error: unknown) => (signal.aborted ? resolve(false) : reject(error)))
  })
}
