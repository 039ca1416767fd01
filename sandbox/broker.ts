import type { WebSocket } from 'ws'
import type { JsonMap } from '../src/model/json'
import { packet, PacketReader, PacketType } from '../src/net/mqtt_protocol'
import { encryptByAES } from '../src/utils/encrypt'
import { publishPacket, readConnect, type Connect } from './mqtt'
import { table, type World } from './world'

export interface Push {
  type: number
  data: unknown
}

interface Waiting {
  packetId: number
  push: Push
  wasSent: boolean
}

/** What waits for one client, across its connections and our restarts. */
interface Session {
  lastPacketId: number
  waiting: Waiting[]
}

/** Whom a phone connects as. */
export interface Identity {
  userId: string
  password: string
}

/** The user name is the user's id, "-" and the app's name. */
const identityIn = ({ username, password }: Connect): Identity => ({
  userId: username.split('-')[0]!,
  password,
})

const sessions = table<Session>('pushSessions')
const clientIdOf = (userId: string) => `client_${userId}`

/** No more are sent until one is acknowledged; brokers commonly allow as many. */
const mostUnacknowledged = 20

const enum Refused {
  Identifier = 2,
  Credentials = 4,
}

/**
 * The push broker: delivers each push to the client it is for, without any subscription, until that client has
 * acknowledged it.
 */
export class Broker {
  #connections = new Map<string, WebSocket>()
  #identities = new WeakMap<WebSocket, Identity>()
  /** The connection on which a waiting push was last sent. */
  #sentOn = new WeakMap<Waiting, WebSocket>()
  /** By user: pushes of one type that are kept from him for now. */
  #heldBack = new Map<string, { type: number; pushes: Push[] }>()
  /** Told of every CONNECT and PUBACK. */
  onArrival: (kind: 'connect' | 'puback', details: JsonMap) => void = () => {}
  /** Told of every push that goes out to a phone. */
  onSent: (push: Push) => void = () => {}
  isWelcome: (identity: Identity) => boolean = () => false
  /** What comes now isn't for this phone any more: somebody has signed in on another one. */
  isSignedOut: (identity: Identity) => boolean = () => false

  constructor(private readonly world: World) {}

  publish(userId: string, push: Push) {
    const held = this.#heldBack.get(userId)
    if (held?.type === push.type) return void held.pushes.push(push)
    const clientId = clientIdOf(userId)
    const session = this.#session(clientId)
    session.lastPacketId = (session.lastPacketId % 0xffff) + 1
    session.waiting.push({ packetId: session.lastPacketId, push, wasSent: false })
    this.#deliver(clientId)
    this.world.changed()
  }

  /** How many pushes the user's phone has yet to acknowledge. */
  countWaiting = (userId: string) => this.#session(clientIdOf(userId)).waiting.length

  holdBack(userId: string, type: number) {
    this.#heldBack.set(userId, { type, pushes: [] })
  }

  /** Sends what was held back in the worst way: the newest first, and then all of it once more. */
  release(userId: string) {
    const pushes = this.#heldBack.get(userId)?.pushes ?? []
    this.#heldBack.delete(userId)
    for (const push of [...pushes.toReversed(), ...pushes]) this.publish(userId, push)
  }

  /** Cuts the connection without a word, as a dead zone would. */
  drop(userId: string) {
    this.#connections.get(clientIdOf(userId))?.terminate()
  }

  close() {
    for (const socket of this.#connections.values()) socket.terminate()
    this.#connections.clear()
  }

  accept(socket: WebSocket) {
    const reader = new PacketReader()
    let clientId = ''
    let patience: NodeJS.Timeout | undefined
    // In seconds; until the client has named its own.
    let keepAlive = 10

    const handlers: Partial<Record<PacketType, (body: Buffer) => void>> = {
      [PacketType.Connect]: body => {
        const connect = readConnect(body)
        this.onArrival('connect', { ...connect })
        const refusal = this.#refusal(connect)
        const isKnown = !refusal && !connect.cleanSession && sessions(this.world).has(connect.clientId)
        socket.send(packet(PacketType.ConnectAnswer, [Number(isKnown), refusal]))
        if (refusal) return socket.close()
        clientId = connect.clientId
        this.#identities.set(socket, identityIn(connect))
        keepAlive = connect.keepAlive
        waitForMore()
        if (connect.cleanSession) sessions(this.world).delete(clientId)
        // The same phone once more: the newer connection takes over.
        this.#connections.get(clientId)?.terminate()
        this.#connections.set(clientId, socket)
        this.#deliver(clientId)
      },
      [PacketType.PublishAnswer]: body => {
        const packetId = body.readUInt16BE(0)
        this.onArrival('puback', { clientId, packetId })
        const session = this.#session(clientId)
        session.waiting = session.waiting.filter(entry => entry.packetId !== packetId)
        this.#deliver(clientId)
        this.world.changed()
      },
      [PacketType.Ping]: () => socket.send(packet(PacketType.PingAnswer)),
      [PacketType.Disconnect]: () => socket.close(),
    }

    const waitForMore = () => {
      clearTimeout(patience)
      if (keepAlive) patience = setTimeout(() => socket.terminate(), keepAlive * 1500)
    }
    waitForMore()
    socket.on('message', (data: Buffer) => {
      waitForMore()
      try {
        for (const { type, body } of reader.read(data)) {
          if (!clientId && type !== PacketType.Connect) return socket.terminate()
          handlers[type]?.(Buffer.from(body))
        }
      } catch {
        // Not MQTT.
        socket.terminate()
      }
    })
    socket.on('error', () => socket.terminate())
    socket.on('close', () => {
      clearTimeout(patience)
      if (this.#connections.get(clientId) === socket) this.#connections.delete(clientId)
    })
  }

  #refusal(connect: Connect): 0 | Refused {
    const identity = identityIn(connect)
    if (!this.isWelcome(identity)) return Refused.Credentials
    return connect.clientId === clientIdOf(identity.userId) ? 0 : Refused.Identifier
  }

  #session(clientId: string): Session {
    const known = sessions(this.world).get(clientId)
    if (known) return known
    const created: Session = { lastPacketId: 0, waiting: [] }
    sessions(this.world).set(clientId, created)
    return created
  }

  #deliver(clientId: string) {
    const socket = this.#connections.get(clientId)
    if (socket?.readyState !== 1) return
    if (this.isSignedOut(this.#identities.get(socket)!)) return socket.terminate()
    for (const entry of this.#session(clientId).waiting.slice(0, mostUnacknowledged)) {
      if (this.#sentOn.get(entry) === socket) continue
      this.#sentOn.set(entry, socket)
      const payload = encryptByAES(JSON.stringify(entry.push))
      socket.send(publishPacket(clientId, entry.packetId, payload, entry.wasSent))
      entry.wasSent = true
      this.onSent(entry.push)
    }
  }
}
