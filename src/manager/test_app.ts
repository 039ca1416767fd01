import { type SandboxOptions, startSandbox } from '../../sandbox/server'
import { TestControls } from '../../sandbox/test_controls'
import { CollectionCache } from '../cache/collection_cache'
import { ChatGroupRemarkCache } from '../cache/chat_group_remark_cache'
import { GroupCache } from '../cache/group_cache'
import { LikeCache } from '../cache/like_cache'
import { UserCache } from '../cache/user_cache'
import { UserRemarkCache } from '../cache/user_remark_cache'
import { installPhone } from '../channel/phone'
import { MemoryPhone } from '../host/memory/memory_phone'
import '../host/memory/web_socket'
import type { User } from '../model/user'
import { HttpApi } from '../net/http_api'
import { configuration } from '../utils/configuration'
import { type ObjectToken, signedObjectUrl } from '../utils/object_signature'
import { PrefsAISpeakerSetting } from '../utils/prefs_ai_speaker_setting'
import { PrefsChatSetting } from '../utils/prefs_chat_setting'
import { PrefsMediaSetting } from '../utils/prefs_media_setting'
import { PrefsMessageSetting } from '../utils/prefs_message_setting'
import { mqttClient } from './push_client'
import { signIn } from './sign_in'

/** For tests: a sandbox, and a phone in memory whose app talks to it. */
export async function startTestApp(options?: SandboxOptions) {
  const sandbox = await startSandbox({ controls: true, seed: 1, ...options })
  talkTo(sandbox.url)
  const phone = new MemoryPhone()
  uploadPlainly(phone)
  installPhone(phone)
  const close = async () => {
    mqttClient.stop()
    await sandbox.close()
  }
  return { server: new TestControls(sandbox.url), phone, close }
}

export function talkTo(url: string) {
  configuration.apiOrigin = url
  configuration.brokerUrl = `${url.replace('http', 'ws')}/mqtt`
}

interface Upload {
  objectName: string
  path?: string
  imagePath?: string
  tokenJson: ObjectToken
}

function uploadPlainly(phone: MemoryPhone) {
  const put = async (upload: unknown) => {
    const { objectName, path, imagePath, tokenJson } = upload as Upload
    const address = signedObjectUrl(tokenJson, objectName, Math.floor(Date.now() / 1000) + 60)
    return (await fetch(address, { method: 'PUT', body: await phone.files.read((path ?? imagePath)!) })).ok
  }
  for (const method of ['putObject', 'putChatImage']) phone.methods.set(`quorbel/oss ${method}`, put)
}

/** What the sign-in screen does, and the home screen at its opening. */
export async function signInByCode(email: string): Promise<User> {
  const reply = await HttpApi.emailLogin({ email, verifyCode: '123456' })
  if (reply.code !== 0) throw new Error(reply.msg)
  await signIn(reply.token, reply.user)
  mqttClient.disconnect(true)
  mqttClient.checkConnect()
  return reply.user
}

/** All that the home screen keeps in step with the server, in its order. */
export async function synchronise() {
  await PrefsAISpeakerSetting.syncAISpeakerSetting()
  await PrefsMessageSetting.syncMessageSetting()
  await LikeCache.syncLikes()
  await UserRemarkCache.syncFriendRemarks()
  await UserCache.syncFriends()
  await PrefsChatSetting.syncChatSetting()
  await PrefsMediaSetting.syncMediaSetting()
  await GroupCache.syncGroups()
  await CollectionCache.syncCollections()
  await ChatGroupRemarkCache.syncChatGroupRemarks()
}
