// Where a sandbox is at work: its port, and its data folder, in which two would write over each other's data.
import { once } from 'node:events'
import { accessSync, constants, mkdirSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'

/** What keeps the sandbox from starting. Its message is one line that names the way out. */
export class Obstacle extends Error {}

/**
 * Has a server listen to this machine alone.
 * @param {import('node:net').Server} server
 * @param {number} port 0 takes any free one.
 */
export async function listen(server, port) {
  try {
    await once(server.listen(port, '127.0.0.1'), 'listening')
  } catch (error) {
    const problem = error.code === 'EADDRINUSE' ? 'is taken' : 'can’t be used'
    throw new Obstacle(`Port ${port} ${problem}. Choose another one: PORT=${port + 1 || 8081} npm start`)
  }
}

/** Where a sandbox says in which folder it is at work. */
export const folderPath = '/data_folder'
/**
 * What it says there. It's a header, since another program's body may be endless.
 * @param {string} folder
 */
export const tellFolder = folder => ({ 'data-folder': encodeURI(realpathSync(folder)) })
/** In milliseconds: a sandbox may be busy for a moment. */
const patience = 3000

/** @param {string} folder */
const noteIn = folder => join(folder, 'running.json')

/**
 * Fails when a folder can't be written, or another sandbox is at work in it.
 * @param {string} folder
 */
export async function checkFolder(folder) {
  try {
    mkdirSync(folder, { recursive: true })
    accessSync(folder, constants.W_OK)
  } catch (error) {
    throw new Obstacle(`${error.message}. Choose another folder: DATA=path npm start`)
  }
  const port = await portOfSandboxIn(folder)
  if (port)
    throw new Obstacle(
      `zelmar is running already: http://localhost:${port} (a second one: PORT=${port + 1} DATA=${join(folder, '2')} npm start)`,
    )
}

/**
 * The note alone proves nothing: it outlasts a kill, and lies in each copy of the folder. So the sandbox is asked.
 * @param {string} folder
 * @returns {Promise<number | undefined>}
 */
async function portOfSandboxIn(folder) {
  try {
    const { port } = JSON.parse(readFileSync(noteIn(folder), 'utf8'))
    // By now this may be another program's port, even of one that never answers.
    const signal = AbortSignal.timeout(patience)
    const address = `http://127.0.0.1:${port}${folderPath}`
    const { headers } = await fetch(address, { method: 'HEAD', signal })
    return headers.get('data-folder') === tellFolder(folder)['data-folder'] ? port : undefined
  } catch {
    return undefined
  }
}

/**
 * From now on other sandboxes keep away from a folder.
 * @param {string} folder
 * @param {number} port
 */
export const takeFolder = (folder, port) => writeFileSync(noteIn(folder), JSON.stringify({ port }))

/** @param {string} folder */
export const leaveFolder = folder => rmSync(noteIn(folder), { force: true })

/** The sandbox's port and data folder, as the environment names them. */
export const placeIn = ({ PORT = '8080', DATA = 'data' }) => ({ port: Number(PORT), dataFolder: DATA })

/** Fails now if a sandbox couldn't start there, as it would once everything is installed and built. */
export async function checkPlace({ port, dataFolder }) {
  await checkFolder(dataFolder)
  const server = createServer()
  await listen(server, port)
  server.close()
}
