// The broker's side of MQTT 3.1.1: what only the phone needs is beside its own connection.
import { PacketType } from '../src/net/mqtt_protocol'

const uint16 = (value: number) => [value >> 8, value & 0xff]

export function packet(type: PacketType, body: ArrayLike<number>, flags = 0): Buffer {
  const length: number[] = []
  let rest = body.length
  do {
    length.push((rest & 0x7f) | (rest > 0x7f ? 0x80 : 0))
    rest >>= 7
  } while (rest)
  return Buffer.concat([Buffer.from([(type << 4) | flags, ...length]), Buffer.from(body)])
}

/** A message that wants to be acknowledged. */
export function publishPacket(topic: string, packetId: number, payload: string, isRepeated: boolean): Buffer {
  const name = Buffer.from(topic)
  const body = [...uint16(name.length), ...name, ...uint16(packetId), ...Buffer.from(payload)]
  return packet(PacketType.Publish, body, isRepeated ? 0b1010 : 0b0010)
}

export interface Connect {
  clientId: string
  username: string
  password: string
  cleanSession: boolean
  /** In seconds; 0 is for ever. */
  keepAlive: number
}

export function readConnect(body: Buffer): Connect {
  let position = 0
  const text = () => {
    const start = position + 2
    position = start + body.readUInt16BE(position)
    return body.toString('utf8', start, position)
  }
  if (text() !== 'MQTT' || body[position] !== 4) throw new Error('Not MQTT 3.1.1')
  const flags = body[position + 1]
  const keepAlive = body.readUInt16BE(position + 2)
  position += 4
  const clientId = text()
  // A last will, topic and message, is passed over.
  for (let parts = flags & 0b100 ? 2 : 0; parts; parts--) text()
  const username = flags & 0b1000_0000 ? text() : ''
  const password = flags & 0b0100_0000 ? text() : ''
  return { clientId, username, password, cleanSession: Boolean(flags & 0b10), keepAlive }
}
