import { expect, vi } from 'vitest'
import { installPhone } from '../src/channel/phone'
import { MemoryPhone } from '../src/host/memory/memory_phone'
import { account } from '../src/model/account'
import { AudioType, OSSPutType } from '../src/model/enum/enums'
import { Language } from '../src/model/enum/named_enums'
import { AsrResult } from '../src/model/job_result'
import type { JsonRecord, RecordType } from '../src/model/json'
import { MQTTMessageType } from '../src/model/push_message'
import { User } from '../src/model/user'
import { endpoints } from '../src/net/endpoints'
import { HttpApi } from '../src/net/http_api'
import { configuration } from '../src/utils/configuration'
import { signedObjectUrl, type ObjectToken } from '../src/utils/object_signature'
import { PreferenceData } from '../src/utils/preferences'
import { soon } from '../src/testing/waiting'
import { startSandbox } from './server'
import { TestPhone } from './test_phone'
import { read } from './test_reply'

/** A phone that reads with the app's own records, and can lend its sign-in to the app's own requests. */
export class TestUser extends TestPhone {
  /** Makes the app's requests and records speak for this person. */
  takeOver() {
    PreferenceData.saveToken(this.token)
    account.loginUser = User.fromJson(this.user)
    return this
  }

  /** The pushes of a type, read as the app reads them. */
  heard<T extends JsonRecord>(type: MQTTMessageType, record: RecordType<T>): T[] {
    return this.pushes.filter(push => push.type === type).map(({ data }) => record.fromJson(data))
  }

  /** The newest push of a type, once it is there and fits. */
  pushed<T extends JsonRecord>(
    type: MQTTMessageType,
    record: RecordType<T>,
    fits: Partial<T> = {},
  ): Promise<T> {
    return soon(() => fitting(this.heard(type, record).at(-1), fits))
  }
}

function fitting<T>(found: T | undefined, fits: Partial<T>): T {
  expect(found).toBeDefined()
  expect(found).toMatchObject(fits)
  return found!
}

/** A sandbox in a hurry, to which the app's own requests go. */
export async function startForApp() {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  installPhone(new MemoryPhone())
  const sandbox = await startSandbox({ seed: 5, speed: 50, controls: true })
  configuration.apiOrigin = sandbox.url
  return sandbox
}

/** Finds the app's endpoints that no sandbox whose log was noted has been asked for. */
export class Unasked {
  #asked = new Set<string>()

  async note(url: string) {
    const log = (await (await fetch(`${url}/sandbox/log`)).json()) as { path: string }[]
    for (const { path } of log) this.#asked.add(path)
  }

  in = (...families: string[]) =>
    [...endpoints.keys()].filter(path => families.includes(path.split('/')[1]!) && !this.#asked.has(path))
}

/** Puts files under a new grant, as whoever is signed in. Without files it is the permission to write a text. */
export async function upload(
  types: OSSPutType[] = [],
  files: Record<string, string | Uint8Array<ArrayBuffer>> = {},
) {
  const { basePath, requestId, token } = await read(HttpApi.getPublishPermission({ ossPutTypes: types }))
  const inAMinute = Math.floor(Date.now() / 1000) + 60
  for (const [name, body] of Object.entries(files)) {
    const address = signedObjectUrl(token as ObjectToken, `${basePath}/${name}`, inAMinute)
    await fetch(address, { method: 'PUT', body })
  }
  return { basePath: basePath as string, requestId: requestId as string }
}

/** Seconds of silence, recorded by `user`, uploaded and recognised; what a request says to send them. */
export async function speakIn(user: TestUser, seconds: number, ossPutType = OSSPutType.ChatWithAudio) {
  const { basePath, requestId } = await upload([ossPutType], {
    'audio/audio': new Uint8Array(seconds * 32_000),
  })
  const audioPath = `${basePath}/audio/audio`
  const { asrRequestId } = await read(
    HttpApi.asr({ ossPutType, requestId, audioPath, language: Language.ZH }),
  )
  const result = { asrRequestId, audioPath, duration: seconds * 1_000_000, error: '' }
  await user.pushed(MQTTMessageType.PushAutomaticSpeechRecognition, AsrResult, result)
  return { audioType: AudioType.Raw, asrRequestId }
}
