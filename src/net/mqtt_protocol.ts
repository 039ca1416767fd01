// What a client that only receives needs of MQTT 3.1.1, and how any packet is written.

/** Who connects, as the broker knows him. */
export interface Identity {
  clientId: string
  userName: string
  password: string
}

export enum PacketType {
  Connect = 1,
  ConnectAnswer,
  Publish,
  PublishAnswer,
  Ping = 12,
  PingAnswer,
  Disconnect,
}

export interface Packet {
  type: PacketType
  /** The lower half of the first byte. */
  flags: number
  body: Uint8Array
}

export interface PublishedMessage {
  payload: Uint8Array
  /** Only messages that wait for an acknowledgement have one. */
  packetId: number | undefined
}

const userNamePasswordAndKeptSession = 0xc0
const protocolLevel = 4

export function connectPacket({ clientId, userName, password }: Identity, keepAliveSeconds: number) {
  return packet(PacketType.Connect, [
    ...text('MQTT'),
    protocolLevel,
    userNamePasswordAndKeptSession,
    ...uint16(keepAliveSeconds),
    ...[clientId, userName, password].flatMap(text),
  ])
}

export const acknowledgement = (packetId: number) => packet(PacketType.PublishAnswer, uint16(packetId))
export const pingPacket = () => packet(PacketType.Ping)
export const disconnectPacket = () => packet(PacketType.Disconnect)

export function readPublish({ flags, body }: Packet): PublishedMessage {
  const afterTopic = 2 + readUint16(body, 0)
  const mustAcknowledge = (flags & 0b0110) !== 0
  return {
    payload: body.subarray(mustAcknowledge ? afterTopic + 2 : afterTopic),
    packetId: mustAcknowledge ? readUint16(body, afterTopic) : undefined,
  }
}

/** Cuts what arrives into packets: a piece may hold several, or a part of one. */
export class PacketReader {
  #rest: Uint8Array = new Uint8Array()

  /** The packets that have arrived whole. Throws when it isn't MQTT. */
  read(piece: Uint8Array): Packet[] {
    this.#rest = join(this.#rest, piece)
    const packets: Packet[] = []
    for (let next = this.#next(); next; next = this.#next()) packets.push(next)
    return packets
  }

  #next(): Packet | undefined {
    const bytes = this.#rest
    let length = 0
    // Seven bits of the length in each byte, the lowest first; the highest bit says that more follow.
    for (let index = 1; index < bytes.length; index++) {
      if (index > 4) throw new Error('Not an MQTT packet')
      length += (bytes[index]! & 0x7f) * 0x80 ** (index - 1)
      if (bytes[index]! & 0x80) continue
      const start = index + 1
      if (bytes.length < start + length) return undefined
      this.#rest = bytes.subarray(start + length)
      return { type: bytes[0]! >> 4, flags: bytes[0]! & 0x0f, body: bytes.subarray(start, start + length) }
    }
    return undefined
  }
}

export function packet(type: PacketType, body: number[] = [], flags = 0) {
  const length: number[] = []
  let rest = body.length
  do {
    length.push((rest & 0x7f) | (rest > 0x7f ? 0x80 : 0))
    rest >>= 7
  } while (rest)
  return Uint8Array.from([(type << 4) | flags, ...length, ...body])
}

export const uint16 = (value: number) => [value >> 8, value & 0xff]
const readUint16 = (bytes: Uint8Array, at: number) => (bytes[at]! << 8) | bytes[at + 1]!

export function text(value: string) {
  const bytes = new TextEncoder().encode(value)
  return [...uint16(bytes.length), ...bytes]
}

function join(first: Uint8Array, second: Uint8Array) {
  if (!first.length) return second
  const joined = new Uint8Array(first.length + second.length)
  joined.set(first)
  joined.set(second, first.length)
  return joined
}
