// What becomes of a sandbox's data when its process ends, however it does, and another one begins.
import {
  copyFileSync,
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  rmdirSync,
  writeFileSync,
} from 'node:fs'
import { createServer, request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { AISpeakerTrainJobState } from '../src/model/enum/named_enums'
import { soon } from '../src/testing/waiting'
import { type ObjectToken, signedObjectUrl } from '../src/utils/object_signature'
import { serviceAccountId } from './people'
import { startSandbox, type RunningSandbox } from './server'
import { TestPhone } from './test_phone'

let dataFolder: string
let file: string
let sandbox: RunningSandbox
let anna: TestPhone

async function restart() {
  sandbox = await startSandbox({ dataFolder, speed: 20 })
  anna = Object.assign(new TestPhone(sandbox.url), { token: anna.token, user: anna.user })
}

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  dataFolder = mkdtempSync(join(tmpdir(), 'sandbox-restart-'))
  file = join(dataFolder, 'sandbox.json')
  sandbox = await startSandbox({ dataFolder, speed: 20 })
  anna = await new TestPhone(sandbox.url).signIn('anna@example.com')
})
afterEach(async () => {
  await sandbox.close()
  rmSync(dataFolder, { recursive: true })
})

test('what was under way goes on: a voice is made, and a new account finds its groups and messages', async () => {
  type Voice = { speakerId: string; id: string; state: string }
  const voice = async () => (await anna.call<{ speakers: Voice[] }>('/speaker/get_user_spks')).speakers[0]!
  await anna.call('/speaker/start_gen_spk', { speakerId: (await voice()).id })
  await anna.call('/user/update_user_name', { name: '安娜' })
  await sandbox.close()
  await restart()
  anna.listen()
  await soon(async () => expect((await voice()).state).toBe(AISpeakerTrainJobState.Available))
  await soon(() => expect(anna.texts.length).toBeGreaterThan(100))
  anna.hangUp()
})

test('a folder belongs to one sandbox at a time, and what a killed one has left there keeps nobody out', async () => {
  const { port } = sandbox
  const [note, another] = [join(dataFolder, 'running.json'), join(dataFolder, '2')]
  await expect(startSandbox({ dataFolder })).rejects.toThrow(
    `running already: http://localhost:${port} (a second one: PORT=${port + 1} DATA=${another} npm start)`,
  )
  // As in a copy of the data.
  mkdirSync(another)
  copyFileSync(note, join(another, 'running.json'))
  await (await startSandbox({ dataFolder: another })).close()

  copyFileSync(note, `${note}.killed`)
  await sandbox.close()
  copyFileSync(`${note}.killed`, note)
  const otherProgram = createServer((_request, response) => response.end('Hello')).listen(port, '127.0.0.1')
  onTestFinished(() => void otherProgram.close())
  await restart()
  expect((await anna.request('/user/check')).code).toBe(0)
  await sandbox.close()
  // Half written.
  writeFileSync(note, '{"port":')
  await restart()
})

test('half an upload that a kill cuts off goes with the next start', async () => {
  const killed = `${dataFolder}.killed`
  onTestFinished(() => rmSync(killed, { recursive: true }))
  const countEntries = (folder: string) => readdirSync(join(folder, 'objects'), { recursive: true }).length
  const before = countEntries(dataFolder)
  const { basePath, token } = await anna.call('/user/get_publish_permission')
  const address = signedObjectUrl(token as ObjectToken, `${basePath as string}/video`, Date.now())
  request(address, { method: 'PUT' })
    .on('error', () => {})
    .write('half')
  await soon(() => expect(countEntries(dataFolder)).toBe(before + 1))
  cpSync(dataFolder, killed, { recursive: true })
  await (await startSandbox({ dataFolder: killed })).close()
  expect(countEntries(killed)).toBeLessThanOrEqual(before)
})

test('after a kill no id is given out again', async () => {
  const idOf = async (text: string) =>
    ((await anna.write(serviceAccountId, text)) as { chat: { id: string } }).chat.id
  await sandbox.close()
  copyFileSync(file, `${file}.killed`)
  await restart()
  const lost = await idOf('一')
  await sandbox.close()
  copyFileSync(`${file}.killed`, file)
  await restart()
  expect(await idOf('二')).not.toBe(lost)
})

test('whatever the fields of a complaint are called, the next start can read it', async () => {
  await anna.call('/complaint/add_complaint', { $map: 1 })
  await sandbox.close()
  await restart()
  expect((await anna.request('/user/check')).code).toBe(0)
})

test('while nothing can be saved, as on a full disk, all goes on, and is saved afterwards', async () => {
  const said = vi.spyOn(console, 'error').mockImplementation(() => {})
  await sandbox.close()
  await restart()
  // Where a save begins.
  mkdirSync(`${file}.new`)
  await anna.call('/user/update_user_description', { description: '还在' })
  await soon(() => expect(said).toHaveBeenCalled())
  expect((await anna.request('/user/check')).code).toBe(0)
  rmdirSync(`${file}.new`)
  await sandbox.close()
  await restart()
  const { user } = await anna.call<{ user: object }>('/friend/get_user_profile', { friendId: anna.id })
  expect(user).toMatchObject({ description: '还在' })
})

test('a data file that can’t be read is left alone, and the start says what to do', async () => {
  await sandbox.close()
  writeFileSync(file, '{')
  await expect(startSandbox({ dataFolder })).rejects.toThrow('npm start -- --fresh')
  sandbox = await startSandbox({ dataFolder, fresh: true })
})
