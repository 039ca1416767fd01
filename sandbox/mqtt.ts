// The broker's side of MQTT 3.1.1. What the phone needs, too, is beside its own connection.
import { packet, PacketType, text, uint16 } from '../src/net/mqtt_protocol'

/** A message that wants to be acknowledged. */
export function publishPacket(topic: string, packetId: number, payload: string, isRepeated: boolean) {
  const body = [...text(topic), ...uint16(packetId), ...Buffer.from(payload)]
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
  const readText = () => {
    const start = position + 2
    position = start + body.readUInt16BE(position)
    return body.toString('utf8', start, position)
  }
  if (readText() !== 'MQTT' || body[position] !== 4) throw new Error('Not MQTT 3.1.1')
  const flags = body.readUInt8(position + 1)
  const keepAlive = body.readUInt16BE(position + 2)
  position += 4
  const clientId = readText()
  // A last will, topic and message, is passed over.
  for (let parts = flags & 0b100 ? 2 : 0; parts; parts--) readText()
  const username = flags & 0b1000_0000 ? readText() : ''
  const password = flags & 0b0100_0000 ? readText() : ''
  return { clientId, username, password, cleanSession: Boolean(flags & 0b10), keepAlive }
}
