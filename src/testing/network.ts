import { EventEmitter } from 'node:events'
import type { WebSocket as ServerSocket } from 'ws'
import { Body, Refusal } from '../../sandbox/api'
import { failure, success } from '../../sandbox/envelope'
import type { Sandbox } from '../../sandbox/sandbox'
import type { SqlDatabase } from '../channel/phone'
import { MemoryPhone } from '../host/memory/memory_phone'
import { PacketType } from '../net/mqtt_protocol'
import { pause } from '../utils/pause'

/** In milliseconds; few delays come near it. */
const longestDelay = 10_000

/**
 * For tests: carries the app's requests and pushes to a sandbox in the same process, and loses, repeats, delays and
 * reorders what comes back. `random` decides, so with a clock of the test's own the same numbers give the same run.
 */
export class UnreliableNetwork {
  /** How likely each trouble is. */
  trouble = 0

  constructor(
    private readonly sandbox: Sandbox,
    private readonly random: () => number,
  ) {}

  install() {
    globalThis.fetch = (address, request) => this.#fetch(address as string, request)
    const open = () => new ClientSocket(this)
    // oxlint-disable-next-line func-names -- an arrow function can't be called with `new`
    globalThis.WebSocket = Object.assign(function () {
      return open()
    }, WebSocketStates) as unknown as typeof WebSocket
  }

  happens = () => this.random() < this.trouble
  wait = () => pause(this.trouble && this.random() ** 6 * longestDelay)

  accept(socket: EventEmitter) {
    this.sandbox.broker.accept(socket as unknown as ServerSocket)
  }

  async #fetch(address: string, { headers, body }: RequestInit = {}): Promise<Response> {
    await this.wait()
    if (this.happens()) throw new TypeError('The request was lost')
    const { Authorization: token = '' } = headers as Record<string, string>
    const path = new URL(address).pathname
    const reply = await this.sandbox.call(token, path, Body.parse(body as string), this.sandbox.origin).then(
      data => success(data),
      (error: unknown) => {
        if (error instanceof Refusal) return failure(error)
        throw error
      },
    )
    await this.wait()
    if (this.happens()) throw new TypeError('The reply was lost')
    return new Response(reply)
  }
}

const WebSocketStates = { CONNECTING: 0, OPEN: 1, CLOSING: 2, CLOSED: 3 }

/** Both ends of a connection: what a page has, and what the broker gets. */
class ClientSocket {
  binaryType = ''
  readyState = WebSocketStates.CONNECTING
  onopen?: () => void
  onmessage?: (event: { data: ArrayBuffer }) => void
  onclose?: () => void
  readonly #server = Object.assign(new EventEmitter(), {
    readyState: WebSocketStates.OPEN,
    send: (packet: Buffer) => this.#arrive(packet),
    close: () => this.close(),
    terminate: () => this.close(),
  })

  constructor(private readonly network: UnreliableNetwork) {
    setTimeout(() => {
      if (this.readyState !== WebSocketStates.CONNECTING) return
      this.readyState = WebSocketStates.OPEN
      network.accept(this.#server)
      this.onopen?.()
    })
  }

  send(bytes: Uint8Array) {
    this.#server.emit('message', Buffer.from(bytes))
  }

  close() {
    if (this.readyState === WebSocketStates.CLOSED) return
    this.readyState = this.#server.readyState = WebSocketStates.CLOSED
    this.#server.emit('close')
    setTimeout(() => this.onclose?.())
  }

  #arrive(packet: Buffer) {
    const data = new Uint8Array(packet).buffer
    const deliver = () => this.readyState === WebSocketStates.OPEN && this.onmessage?.({ data })
    if (packet[0]! >> 4 !== PacketType.Publish) return setTimeout(deliver)
    if (this.network.happens()) return undefined
    if (this.network.happens()) void this.network.wait().then(deliver)
    return this.network.wait().then(deliver)
  }
}

/** Answers as late as the worker of a real phone, and in the same order. */
export class SlowPhone extends MemoryPhone {
  constructor(private readonly random: () => number) {
    super()
  }

  override async openDatabase(name: string): Promise<SqlDatabase> {
    const database = await super.openDatabase(name)
    let last: Promise<unknown> = Promise.resolve()
    const inTurn = <T>(work: () => Promise<T>): Promise<T> => {
      const turn = last.then(() => pause(this.random() * 3)).then(work)
      last = turn.catch(() => {})
      return turn
    }
    return {
      run: statements => inTurn(() => database.run(statements)),
      close: () => inTurn(() => database.close()),
    }
  }
}
