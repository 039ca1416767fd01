import { type AddressInfo, connect, createServer, type Socket } from 'node:net'

export interface LineSpeed {
  /** In bytes a millisecond, for all connections together. */
  down: number
  up: number
  /** Each way, in milliseconds. */
  delay: number
}

export const unhindered: LineSpeed = { down: Infinity, up: Infinity, delay: 0 }

const packetSize = 1500
/** In milliseconds: timers fire a little late, which the next packet makes up for. */
const lateness = 10

/** A slow way to a port, which all connections share. The browser's own throttling would spare the workers. */
export async function openSlowLine(port: number, speed: LineSpeed) {
  const line = {
    url: '',
    traffic: { requests: 0, bytes: 0 },
    /** May change while nothing is on its way. */
    speed,
    close: () => void server.close(),
  }
  const freeAt = { down: 0, up: 0 }
  const travel = (arrive: () => unknown) => setTimeout(arrive, line.speed.delay)
  async function carry(way: 'down' | 'up', from: Socket, to: Socket) {
    for await (const chunk of from as AsyncIterable<Buffer>) {
      if (way === 'down') line.traffic.bytes += chunk.length
      // A browser sends each request's head in one piece, and the next one only after the reply.
      else if (/^[A-Z]+ \//.test(chunk.toString('latin1', 0, 9))) line.traffic.requests++
      for (let start = 0; start < chunk.length; start += packetSize) {
        const packet = chunk.subarray(start, start + packetSize)
        const now = performance.now()
        freeAt[way] = Math.max(freeAt[way], now - lateness) + packet.length / line.speed[way]
        if (freeAt[way] > now) await new Promise(resolve => setTimeout(resolve, freeAt[way] - now))
        travel(() => to.write(packet))
      }
    }
  }
  const server = createServer({ noDelay: true }, phone => {
    const sandbox = connect({ port, host: '127.0.0.1', noDelay: true })
    // What one side has called off needn't reach the other.
    const end = () => void [phone, sandbox].map(socket => socket.destroy())
    carry('up', phone, sandbox).then(() => travel(end), end)
    carry('down', sandbox, phone).then(() => travel(() => phone.end()), end)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  line.url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return line
}
