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
/** In milliseconds: a timer fires a little late, which the next packet makes up for. */
const lateness = 10

async function until(time: number) {
  const rest = time - performance.now()
  if (rest > 0) await new Promise(resolve => setTimeout(resolve, rest))
}

/** A slow way to a port, which all connections share. The browser's own throttling would spare the workers. */
export async function openSlowLine(port: number, speed: LineSpeed) {
  const line = { url: '', speed, traffic: { requests: 0, bytes: 0 }, close: () => void server.close() }
  const freeAt = { down: 0, up: 0 }

  async function carry(way: 'down' | 'up', from: Socket, to: Socket) {
    // One after another, also when the speed changes in between.
    let arrival = Promise.resolve()
    for await (const chunk of from as AsyncIterable<Buffer>) {
      if (way === 'down') line.traffic.bytes += chunk.length
      // A browser sends each request's head in one piece, and the next one only after the reply.
      else if (/^[A-Z]+ \//.test(chunk.toString('latin1', 0, 9))) line.traffic.requests++
      for (let start = 0; start < chunk.length; start += packetSize) {
        const packet = chunk.subarray(start, start + packetSize)
        freeAt[way] = Math.max(freeAt[way], performance.now() - lateness) + packet.length / line.speed[way]
        await until(freeAt[way])
        const arrivesAt = performance.now() + line.speed.delay
        arrival = arrival.then(() => until(arrivesAt)).then(() => void to.write(packet))
      }
    }
    await arrival
  }

  const server = createServer({ noDelay: true }, phone => {
    const sandbox = connect({ port, host: '127.0.0.1', noDelay: true })
    // Either side may leave in the middle.
    const ignore = () => {}
    for (const socket of [phone, sandbox]) socket.on('error', ignore)
    void carry('up', phone, sandbox)
      .catch(ignore)
      .finally(() => sandbox.destroy())
    void carry('down', sandbox, phone)
      .catch(ignore)
      .finally(() => phone.end())
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  line.url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return line
}
