import { mkdtempSync, rmSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import sirv from 'sirv'
import { WebSocketServer } from 'ws'
import { checkFolder, folderPath, leaveFolder, listen, takeFolder, tellFolder } from '../scripts/place.mjs'
import { MQTTMessageType } from '../src/model/push_message'
import { Body, Page, Refusal, routes } from './api'
import { Controls, isFailure, type Script } from './controls'
import { failure, success, toText } from './envelope'
import { allowOrigin, isWelcome, readBody, sendEvents, sendJson, TooLong } from './http'
import { isObjectRequest, serveObject } from './object_server'
import { printPlain } from './plain_log'
import './routes'
import { Sandbox } from './sandbox'
import { World } from './world'

const longestRequest = 1024 * 1024
/** Answered without a POST, too. They change nothing: a phone fetches whatever address a scanned code holds. */
const fetchedPaths = new Set([
  '/scan',
  '/codes',
  '/login/choose_account',
  '/login/zelmar_apple_login_callback',
])

export interface SandboxOptions {
  /** 0 takes any free port. */
  port?: number
  /** Where everything is kept; without it, it ends with the sandbox. */
  dataFolder?: string
  /** Forgets what was kept. */
  fresh?: boolean
  /** Prints each request, reply and push. */
  log?: boolean
  /** Answers under /sandbox/, too, for tests. */
  controls?: boolean
  /** Makes ids and everything else that is random come out alike each time. */
  seed?: number
  /** How many times faster than usual answers, results and all else that takes a while arrive. */
  speed?: number
  /** Where the build tool serves pages that may use the sandbox, too, once it does. */
  buildToolPort?: () => number | undefined
  /** The built app. */
  appFolder?: string
}

export interface RunningSandbox {
  url: string
  port: number
  close(): Promise<void>
}

export async function startSandbox(options: SandboxOptions = {}): Promise<RunningSandbox> {
  if (options.dataFolder) await checkFolder(options.dataFolder)
  const dataFolder = options.dataFolder ?? mkdtempSync(join(tmpdir(), 'sandbox-'))
  const world = new World(join(dataFolder, 'sandbox.json'))
  const sandbox = new Sandbox(world, join(dataFolder, 'objects'))
  sandbox.speed = options.speed ?? 1
  const controls = new Controls(sandbox, options.controls)
  const shown = options.log ? printPlain : <T>(_title: string, message: T) => message
  sandbox.broker.onSent = ({ type, data }) => shown(`push ${MQTTMessageType[type]}`, data)
  const serveApp = options.appFolder
    ? // `single`: every other path is a screen of the app.
      sirv(options.appFolder, { single: true, etag: true, dev: true, gzip: true, setHeaders: allowKeeping })
    : (_request: IncomingMessage, response: ServerResponse) => response.writeHead(404).end()

  const isKnown = !options.fresh && world.load()
  /** Only once the port is ours, since it changes the data. */
  const prepare = async () => (isKnown ? sandbox.resume() : sandbox.reset(options.seed))
  let prepared: Promise<void> | undefined

  async function answer(request: IncomingMessage, response: ServerResponse) {
    if (!isWelcome(request, options.buildToolPort)) return response.writeHead(403).end()
    if (request.url === folderPath) return response.writeHead(204, tellFolder(dataFolder)).end()
    await prepared
    if (request.headers.origin) allowOrigin(response, request.headers.origin)
    if (request.method === 'OPTIONS') return response.writeHead(204).end()
    const url = new URL(request.url ?? '/', 'http://localhost')
    if (isObjectRequest(request, url)) return serveObject({ request, response, url, sandbox, controls })
    if (url.pathname.startsWith('/sandbox/') && options.controls) return answerControl(request, response, url)
    if (request.method === 'POST' || fetchedPaths.has(url.pathname)) return answerCall(request, response, url)
    if (routes.has(url.pathname)) return response.writeHead(405, { allow: 'POST' }).end()
    serveApp(request, response)
  }

  async function answerControl(request: IncomingMessage, response: ServerResponse, { pathname }: URL) {
    try {
      const body = Body.parse((await readBody(request, longestRequest)).toString())
      sendJson(response, toText(await controls.answer(pathname, body, originOf(request))))
    } catch (error) {
      response.statusCode = error instanceof Refusal ? 400 : 500
      sendJson(response, failure(error))
    }
  }

  async function answerCall(request: IncomingMessage, response: ServerResponse, url: URL) {
    const { headers } = request
    const { pathname: path } = url
    const sent = (await readBody(request, longestRequest)).toString()
    try {
      const body =
        request.method === 'POST' ? Body.parse(sent) : new Body(Object.fromEntries(url.searchParams))
      shown(`request ${path}`, controls.recordRequest(path, headers, body))
      const script = controls.take(path)
      if (script?.delayMs) await wait(script.delayMs)
      const perform = () => sandbox.call(headers.authorization ?? '', path, body, originOf(request))
      if (script && replaces(script)) {
        if (script.performs) await perform().catch(() => {})
        return answerScript(response, script)
      }
      const reply = await perform()
      response.statusCode = script?.httpStatus ?? 200
      if (reply instanceof Page)
        response.setHeader('Content-Type', 'text/html; charset=utf-8').end(reply.html)
      else if (typeof reply === 'object' && Symbol.asyncIterator in reply)
        await sendEvents(response, reply, data => toText(shown(`reply ${path}`, data)))
      else sendJson(response, success(shown(`reply ${path}`, reply), script?.msg))
    } catch (error) {
      shown(`reply ${path}`, String(error))
      sendJson(response, failure(error))
    }
  }

  const server = createServer((request, response) => {
    answer(request, response).catch((error: unknown) => {
      // Whoever asked has gone, perhaps in the middle of an upload.
      if (response.destroyed) return
      if (error instanceof TooLong) response.writeHead(413, { connection: 'close' })
      else {
        console.error(error)
        if (!response.headersSent) response.writeHead(500)
      }
      response.end()
    })
  })
  // Never by itself: whoever uses a connection at that very moment would get no answer.
  server.keepAliveTimeout = 0
  // An upload takes as long as it takes.
  server.requestTimeout = 0
  const sockets = new WebSocketServer({ noServer: true, maxPayload: longestRequest })
  server.on('upgrade', (request, socket, head) => {
    if (request.url !== '/mqtt' || !isWelcome(request, options.buildToolPort)) return socket.destroy()
    void prepared?.then(() =>
      sockets.handleUpgrade(request, socket, head, connection => sandbox.broker.accept(connection)),
    )
  })
  await listen(server, options.port ?? 0)
  const { port } = server.address() as AddressInfo
  takeFolder(dataFolder, port)
  sandbox.origin = `http://localhost:${port}`
  await (prepared = prepare())

  return {
    url: `http://127.0.0.1:${port}`,
    port,
    async close() {
      const isDone = sandbox.close()
      // Also those that haven't said yet who they are.
      for (const connection of sockets.clients) connection.terminate()
      server.closeAllConnections()
      await new Promise(resolve => server.close(resolve))
      await isDone
      world.save()
      leaveFolder(dataFolder)
      if (!options.dataFolder) rmSync(dataFolder, { recursive: true, force: true })
    },
  }
}

const originOf = ({ headers }: IncomingMessage) => `http://${headers.host}`

/** The name of an asset changes with its content. */
function allowKeeping(response: ServerResponse, path: string) {
  if (path.startsWith('/assets/')) response.setHeader('Cache-Control', 'public, max-age=31536000, immutable')
}

/** A script that only delays, or renames a success, leaves the reply itself alone. */
const replaces = (script: Script) =>
  Boolean(script.never || script.code || isFailure(script)) || 'data' in script || 'body' in script

function answerScript(response: ServerResponse, script: Script) {
  if (script.never) return
  const { code = 0, msg = '', data, httpStatus = 200, body } = script
  response.statusCode = httpStatus
  sendJson(response, body ?? (code ? toText({ code, msg, data: data ?? null }) : success(data, msg)))
}
