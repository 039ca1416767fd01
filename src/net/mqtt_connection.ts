import {
  acknowledgement,
  connectPacket,
  disconnectPacket,
  type Identity,
  type Packet,
  PacketReader,
  PacketType,
  pingPacket,
  readPublish,
} from './mqtt_protocol'

/** Gives whether a pushed message is done with. If not, it isn't acknowledged and comes again on a later connection. */
export type PushHandler = (payload: Uint8Array) => Promise<boolean>

const keepAliveSeconds = 20
/** Well before the broker would give us up. */
const beatMilliseconds = 15_000
const openingMilliseconds = 15_000
const answerMilliseconds = 5000

/**
 * One connection with the broker, from its opening to its end. An acknowledgement goes to the connection that its
 * message came on, and nowhere else: on a later one the same number can mean another message.
 */
export class MQTTConnection {
  /** Fulfilled when it has ended, for whatever reason. */
  readonly ended: Promise<void>
  #reportEnd!: () => void
  #hasEnded = false
  readonly #socket: WebSocket
  readonly #packets = new PacketReader()
  #deadline: ReturnType<typeof setTimeout> | undefined
  /** When the deadline is. */
  #due = Infinity
  #beat: ReturnType<typeof setInterval> | undefined
  /** Bytes to be sent in a moment. */
  readonly #acknowledgements: number[] = []

  constructor(
    address: string,
    identity: Identity,
    readonly handle: PushHandler,
    readonly didConnect: () => void = () => {},
  ) {
    this.ended = new Promise(resolve => (this.#reportEnd = resolve))
    this.#socket = new WebSocket(address, 'mqtt')
    this.#socket.binaryType = 'arraybuffer'
    this.#socket.onopen = () => {
      this.#heard()
      this.#send(connectPacket(identity, keepAliveSeconds))
      this.#expectAnswer(answerMilliseconds)
    }
    this.#socket.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => this.#read(new Uint8Array(data))
    this.#socket.onerror = this.#socket.onclose = () => this.end()
    this.#expectAnswer(openingMilliseconds)
  }

  /** Asks for a sign of life: a dead connection looks open until something is sent. */
  ping(withinMilliseconds = answerMilliseconds) {
    // One that is still opening has its own deadline.
    if (this.#socket.readyState === WebSocket.CONNECTING) return
    this.#send(pingPacket())
    this.#expectAnswer(withinMilliseconds)
  }

  end() {
    if (this.#hasEnded) return
    this.#send(disconnectPacket())
    this.#hasEnded = true
    this.#heard()
    clearInterval(this.#beat)
    this.#socket.close()
    this.#reportEnd()
  }

  #read(piece: Uint8Array) {
    if (this.#hasEnded) return
    this.#heard()
    try {
      for (const packet of this.#packets.read(piece)) this.#receive(packet)
    } catch {
      this.end()
    }
  }

  #receive(packet: Packet) {
    if (packet.type === PacketType.Publish) void this.#handleMessage(packet)
    if (packet.type !== PacketType.ConnectAnswer) return
    const isAccepted = packet.body[1] === 0
    if (!isAccepted) return this.end()
    this.#beat = setInterval(() => this.ping(beatMilliseconds), beatMilliseconds)
    this.didConnect()
  }

  async #handleMessage(packet: Packet) {
    const { payload, packetId } = readPublish(packet)
    const isDone = await this.handle(payload)
    if (!isDone || packetId === undefined) return
    // Messages that are stored together are acknowledged together: each trip to the socket takes its time.
    if (!this.#acknowledgements.length) queueMicrotask(() => this.#acknowledge())
    this.#acknowledgements.push(...acknowledgement(packetId))
  }

  #acknowledge() {
    this.#send(Uint8Array.from(this.#acknowledgements.splice(0)))
  }

  #send(bytes: Uint8Array<ArrayBuffer>) {
    if (!this.#hasEnded && this.#socket.readyState === WebSocket.OPEN) this.#socket.send(bytes)
  }

  /** One answer does for all that has been asked: whoever is in a hurry shortens the wait for it. */
  #expectAnswer(withinMilliseconds: number) {
    const due = performance.now() + withinMilliseconds
    if (due >= this.#due) return
    clearTimeout(this.#deadline)
    this.#deadline = setTimeout(() => this.end(), withinMilliseconds)
    this.#due = due
  }

  #heard() {
    clearTimeout(this.#deadline)
    this.#due = Infinity
  }
}
