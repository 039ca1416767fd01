// What becomes of a sandbox's data when its process ends, however it does, and another one begins.
import { copyFileSync, mkdirSync, mkdtempSync, rmSync, rmdirSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AISpeakerTrainJobState } from '../src/model/enum/named_enums'
import { soon } from '../src/testing/waiting'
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
  await expect(startSandbox({ dataFolder })).rejects.toThrow(`running already: http://localhost:${port}`)
  const note = join(dataFolder, 'running.json')
  copyFileSync(note, `${note}.killed`)
  await sandbox.close()
  // Its process lives, as another one's would that has got its number, but nobody listens there.
  copyFileSync(`${note}.killed`, note)
  await restart()
  expect((await anna.request('/user/check')).code).toBe(0)
  await sandbox.close()
  // Half written.
  writeFileSync(note, '{"pid":')
  await restart()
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
