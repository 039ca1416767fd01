/** The browser itself takes the lock away from a page that is hidden. */
export function open() {
  let lock = Promise.resolve<WakeLockSentinel | undefined>(undefined)
  return {
    async keepOn({ isOn }: { isOn: boolean }) {
      lock = lock.then(async held => {
        await held?.release()
        // A phone may refuse it to save power.
        return isOn ? navigator.wakeLock.request('screen').catch(() => undefined) : undefined
      })
      await lock
    },
  }
}
