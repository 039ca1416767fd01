import { type SandboxOptions, startSandbox } from '../../sandbox/server'
import { TestControls } from '../../sandbox/test_controls'
import { installPhone } from '../channel/phone'
import { MemoryPhone } from '../host/memory/memory_phone'
import '../host/memory/web_socket'
import { nowInSeconds } from '../model/time'
import { configuration } from '../utils/configuration'
import { type ObjectToken, signedObjectUrl } from '../utils/object_signature'
import { mqttClient } from '../manager/messages/push_client'

/** For tests: a sandbox, and a phone in memory whose app talks to it. */
export async function startTestApp(options?: SandboxOptions) {
  const sandbox = await startSandbox({ controls: true, seed: 1, ...options })
  configuration.apiOrigin = sandbox.url
  configuration.brokerUrl = `${sandbox.url.replace('http', 'ws')}/mqtt`
  const phone = new MemoryPhone()
  reachStoragePlainly(phone)
  installPhone(phone)
  const close = async () => {
    mqttClient.stop()
    await sandbox.close()
  }
  return { server: new TestControls(sandbox.url), phone, close }
}

interface Upload {
  objectName: string
  path?: string
  imagePath?: string
  tokenJson: ObjectToken
}

function reachStoragePlainly(phone: MemoryPhone) {
  const sign = (object: unknown) => {
    const { objectName, tokenJson } = object as Upload
    return signedObjectUrl(tokenJson, objectName, nowInSeconds() + 60)
  }
  phone.methods.set('quorbel/oss signUrl', sign)
  const put = async (upload: unknown) => {
    const { path, imagePath } = upload as Upload
    const address = sign(upload)
    return (await fetch(address, { method: 'PUT', body: await phone.files.read((path ?? imagePath)!) })).ok
  }
  for (const method of ['putObject', 'putChatImage']) phone.methods.set(`quorbel/oss ${method}`, put)
}
