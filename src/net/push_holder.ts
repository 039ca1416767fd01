import { MQTTConnection } from './mqtt_connection'
import type { Identity } from './mqtt_protocol'
import { readPayload } from './payload'

export type ToHolder =
  | { address: string; identity: Identity }
  | { done: number[] }
  /** The last messages have arrived. */
  | 'more'
  | 'ping'
  | 'end'

export type FromHolder = [id: number, message: string][] | 'connected' | 'ended'

/** Holds a push connection for the page, whom it tells what comes. Gives what hears the page. */
export function holdConnection(tell: (message: FromHolder) => void): (message: ToHolder) => void {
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

  return message => {
    if (message === 'ping') connection?.ping()
    else if (message === 'end') connection?.end()
    else if (message === 'more') {
      isPageBusy = false
      deliver()
    } else if ('done' in message) {
      for (const id of message.done) {
        handled.get(id)?.(true)
        handled.delete(id)
      }
    } else {
      const didConnect = () => tell('connected')
      connection = new MQTTConnection(
        message.address,
        message.identity,
        async payload => handle(payload),
        didConnect,
      )
      void connection.ended.then(() => tell('ended'))
    }
  }
}
