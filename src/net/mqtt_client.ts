import { eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent, PushDisconnectedEvent } from '../eventbus/events'
import { stopwatch } from '../model/time'
import { configuration } from '../utils/configuration'
import { PreferenceData } from '../utils/preferences'
import { HttpApi } from './http_api'
import type { Identity } from './mqtt_protocol'
import { Network } from './network'
import { type MessageHandler, PushConnection } from './push_connection'

const shortestPause = 1000
const longestPause = 30_000

/**
 * Keeps the push connection: as the signed-in user or, before sign-in, under a temporary identity of the server's.
 * Once started it never gives up; between two attempts it pauses.
 */
export class MQTTClient {
  #run: AbortController | undefined
  #connection: PushConnection | undefined
  /** On it a message came that couldn't be handled, as on a full phone. It comes again only on another one. */
  #incomplete: PushConnection | undefined
  #hasStopped = false

  /** `load` gives what acts on the messages. It is asked while a connection is being made, before sign-in for the first one. */
  constructor(readonly load: () => Promise<MessageHandler>) {}

  /** The network or the user has returned: makes sure, without a pause, that there is a live connection. */
  checkConnect() {
    if (this.#connection && this.#connection !== this.#incomplete) this.#connection.ping()
    else this.#restart()
  }

  /** Ends the connection if the phone is offline or with `force`; the next is made as whoever is signed in now. */
  disconnect(force = false) {
    if (this.#run && (force || !Network.isNetworkAvailable())) this.#restart()
  }

  /** Ends the connection for good. */
  stop() {
    this.#end()
    this.#hasStopped = true
  }

  #end() {
    this.#run?.abort()
    this.#connection?.end()
    this.#connection = undefined
  }

  #restart() {
    this.#end()
    if (this.#hasStopped) return
    this.#run = new AbortController()
    void this.#keepConnected(this.#run.signal)
  }

  #connect(identity: Identity): PushConnection {
    let loading: Promise<MessageHandler | undefined> | undefined
    // Without a network the code may be missing: the next connection asks for it again.
    const load = () =>
      (loading ??= this.load().catch(() => {
        connection.end()
        return undefined
      }))
    const handle: MessageHandler = async message => {
      let isDone = false
      try {
        const act = await load()
        // Somebody else may have signed in while the code was on its way.
        if (act && this.#connection === connection) isDone = await act(message)
      } finally {
        if (!isDone) this.#incomplete = connection
      }
      return isDone
    }
    const didConnect = () => eventBus.fire(new PushConnectedEvent())
    const connection = new PushConnection(configuration.brokerUrl, identity, handle, didConnect)
    if (PreferenceData.loginUser) void load()
    return connection
  }

  async #keepConnected(run: AbortSignal) {
    for (let pause = shortestPause; ; pause = Math.min(2 * pause, longestPause)) {
      const age = stopwatch()
      const identity = userIdentity() ?? (await temporaryIdentity(run).catch(() => undefined))
      if (run.aborted) return
      if (identity) {
        const connection = this.#connect(identity)
        this.#connection = connection
        await connection.ended
        eventBus.fire(new PushDisconnectedEvent())
        if (run.aborted) return
        this.#connection = undefined
      }
      // Two clients of one identity end each other's connections at once: only one that lasted is a success.
      if (age() > longestPause) pause = shortestPause
      // Of the phones that a broker's restart has cut off, each returns at a time of its own.
      const share = 0.5 + Math.random() / 2
      await new Promise(resolve => setTimeout(resolve, share * pause))
      if (run.aborted) return
      // Finds out whether the token still holds; if not, its event signs out.
      if (PreferenceData.loginUser) void HttpApi.check()
    }
  }
}

function userIdentity(): Identity | undefined {
  const user = PreferenceData.loginUser
  return user && identityOf(user.id, PreferenceData.getToken())
}

/** Nothing while the server grants none: a stored one may have been withdrawn. */
async function temporaryIdentity(run: AbortSignal): Promise<Identity | undefined> {
  const reply = await HttpApi.tempLogin()
  if (run.aborted || reply.code !== 0) return undefined
  const { tempUserId, tempToken } = reply
  PreferenceData.saveTempUserData(tempUserId, tempToken)
  return tempUserId && tempToken ? identityOf(tempUserId, tempToken) : undefined
}

function identityOf(userId: string, token: string): Identity {
  return { clientId: `client_${userId}`, userName: `${userId}-${configuration.appName}`, password: token }
}
