import { expect, test } from 'vitest'
import { PacketReader, readPublish } from './mqtt_protocol'

const payload = 'x'.repeat(200)
// An answered ping; a message with a length of two bytes, topic "ab", number 258; one without a number.
const bytes = Uint8Array.from(
  [0xd0, 0, 0x32, 0xce, 0x01, 0, 2, 97, 98, 1, 2].concat(
    Array.from(new TextEncoder().encode(payload)),
    [0x30, 4, 0, 1, 97, 33],
  ),
)

test('packets are found wherever the pieces are cut', () => {
  for (let cut = 0; cut <= bytes.length; cut++) {
    const reader = new PacketReader()
    const packets = [bytes.subarray(0, cut), bytes.subarray(cut)].flatMap(piece => reader.read(piece))
    expect(packets.map(({ type }) => type)).toEqual([13, 3, 3])
    const messages = packets.slice(1).map(readPublish)
    expect(messages.map(({ packetId }) => packetId)).toEqual([258, undefined])
    expect(messages.map(message => new TextDecoder().decode(message.payload))).toEqual([payload, '!'])
  }
})

test('a length that never ends is refused', () => {
  expect(() => new PacketReader().read(new Uint8Array(6).fill(0xff))).toThrow()
})
