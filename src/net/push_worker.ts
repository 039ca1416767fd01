// Holds a push connection for the page: a burst of messages is decrypted without holding up what the user does, and
// the connection is kept alive in time also while the page is hidden, whose own timers are held back.
import { MQTTConnection } from './mqtt_connection'
import type { Identity } from './mqtt_protocol'
import { readPayload } from './payload'

export type ToWorker =
  | { address: string; identity: Identity }
  | { done: number[] }
  /** The last messages have arrived. */
  | 'more'
  | 'ping'
  | 'end'

export type FromWorker = [id: number, message: string][] | 'connected' | 'ended'

const tell = (message: FromWorker) => postMessage(message)

let connection: MQTTConnection | undefined
/** By message id: says that the page is done with it. */
const handled = new Map<number, (isDone: boolean) => void>()
let lastId = 0
let arrived: [id: number, message: string][] = []
let isPageBusy = false

/** One at a time, as long as the page keeps up; else what has arrived meanwhile goes together. */
function deliver() {
  if (isPageBusy || !arrived.length) return
  isPageBusy = true
  tell(arrived)
  arrived = []
}

function handle(payload: Uint8Array): Promise<boolean> {
  const id = ++lastId
  arrived.push([id, readPayload(payload)])
  deliver()
  return new Promise(resolve => handled.set(id, resolve))
}

onmessage = ({ data }: MessageEvent<ToWorker>) => {
  if (data === 'ping') connection?.ping()
  else if (data === 'end') connection?.end()
  else if (data === 'more') {
    isPageBusy = false
    deliver()
  } else if ('done' in data) {
    for (const id of data.done) {
      handled.get(id)?.(true)
      handled.delete(id)
    }
  } else {
    const didConnect = () => tell('connected')
    connection = new MQTTConnection(data.address, data.identity, async payload => handle(payload), didConnect)
    void connection.ended.then(() => tell('ended'))
  }
}
