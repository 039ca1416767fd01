// oxlint-disable-next-line import/default -- the build gives it its address
import worker from '../service_worker.ts?worker&url'
import { ownScript } from './new_build'

/**
 * Private files can be shown, and notifications appear, once this is done. It takes a moment at the very first start;
 * later the page is opened with the worker in place. A tap on a notification leads to this window until it's `replaced`.
 */
export async function startServiceWorker(replaced: Promise<void>) {
  // Tells the worker which build is open: its code stays until this page ends.
  void navigator.locks.request(ownScript(), { mode: 'shared' }, () => new Promise(() => {}))
  // What a lost connection has kept from the phone comes with the next one.
  addEventListener('online', () => void openWorker(replaced))
  await openWorker(replaced)
}

async function openWorker(replaced: Promise<void>) {
  const { serviceWorker } = navigator
  await serviceWorker.register(worker, { type: 'module', scope: '/' })
  // After a forced reload, too, the page is without it. It also completes what it keeps for a start without network.
  const { active } = await serviceWorker.ready
  const { port1, port2 } = new MessageChannel()
  port1.onmessage = async ({ data: clientId }) => {
    await replaced
    void navigator.locks.request(clientId as string, () => new Promise(() => {}))
  }
  active?.postMessage('opened', [port2])
}
