import { beforeEach, expect, test } from 'vitest'
import { StatusCache } from '../../../cache/people/status_cache'
import type { MemoryPhone } from '../../../host/memory/memory_phone'
import { cachePath } from '../../../manager/files/source_url'
import { AISpeaker } from '../../../model/ai_speaker'
import { Audio } from '../../../model/audio'
import { phraseVoice, recordedVoice } from '../../../model/voice'
import { appNavigator } from '../../../navigation/navigator'
import { BaseResponse } from '../../../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../../../testing/account'
import { hearMessages } from '../../../testing/messages'
import { restingIndex } from '../../../widget/lists/resting_index'
import { EditStatusPageState } from './edit_status_page_state'

const [permission, setStatus] = ['/user/get_publish_permission', '/status/set_ai']
const status = { id: 's', userId: 'zhang', condition: '[摸鱼]' }
const agreeing = { [permission]: { requestId: 'grant' }, [setStatus]: { status } }
const recording = (audioPath = 'd/voice') => recordedVoice('heard', Audio.of({ id: 'r', audioPath }))

let phone: MemoryPhone
let said: string[]
let editor: EditStatusPageState

beforeEach(async () => {
  phone = await newPhone()
  phone.methods.set('audio player stop', () => {})
  await signIn('zhang')
  said = hearMessages()
  editor = new EditStatusPageState().start(undefined, () => editor.end())
  editor.condition = status.condition
})

test('a status is sent once, names the voice that counts, and is stored', async () => {
  const asked = answerRequests(agreeing)
  const speaker = AISpeaker.of({ id: 'voice', modelId: 'model', modelType: 1 })
  editor.setVoice(phraseVoice(speaker, Audio.of({ id: 'phrase' })))
  editor.setVoice(recording())
  editor.removeVoice()
  await Promise.all([editor.submit(), editor.submit()])
  expect(asked.map(({ body }) => body)).toEqual([
    { ossPutTypes: [9] },
    {
      condition: '[摸鱼]',
      requestId: 'grant',
      asrRequestId: 'heard',
      ttsCloneRequestId: '',
      modelId: '',
      modelType: 0,
      speakerId: '',
      commonAudioId: 'phrase',
      audioType: 0,
    },
  ])
  expect([editor.mounted, appNavigator.top]).toEqual([false, undefined])
  expect(await StatusCache.queryStatusByUserId('zhang')).toMatchObject(status)
})

test.each([
  [permission, '编辑状态失败'],
  [setStatus, '忙'],
])('after a refusal of %s the editor keeps everything and can send again', async (path, text) => {
  answerRequests({ ...agreeing, [path]: new BaseResponse(5000, '忙') })
  editor.setVoice(recording())
  await editor.submit()
  expect([said, editor.mounted, appNavigator.top]).toEqual([[text], true, undefined])
  const asked = answerRequests(agreeing)
  await editor.submit()
  expect(asked[1]!.body).toMatchObject({ condition: '[摸鱼]', asrRequestId: 'heard', audioType: 1 })
})

test('a status that the server has, though no reply told of it, is stored', async () => {
  const used = new BaseResponse(6011, '请勿重复提交')
  const profile = { user: { id: 'zhang' }, status }
  answerRequests({ ...agreeing, [setStatus]: used, '/friend/get_user_profile': profile })
  await editor.submit()
  expect([said, editor.mounted]).toEqual([[], false])
  expect(await StatusCache.queryStatusByUserId('zhang')).toMatchObject(status)
})

test('nothing is sent without a condition', async () => {
  const asked = answerRequests(agreeing)
  editor.condition = ''
  await editor.submit()
  expect([said, asked]).toEqual([['请添加状态'], []])
})

test.each([
  ['the editor has gone', async () => editor.end(), status.id],
  ['somebody else has signed in', () => signIn('li'), undefined],
])('a late success, when %s', async (_, meanwhile, storedId) => {
  answerRequests({ ...agreeing, [setStatus]: () => meanwhile().then(() => ({ status })) })
  await editor.submit()
  expect((await StatusCache.queryStatusByUserId('zhang'))?.id).toBe(storedId)
})

test('leaving deletes the cached copy of the voice, and no other file that the server names', async () => {
  const named = '/album/holiday.jpg'
  for (const path of [named, cachePath('d/voice')]) await phone.files.write(path, new Blob(['x']))
  for (const audioPath of [named, `../../../..${named}`, `../..${named}`, 'd/voice']) {
    const leaving = new EditStatusPageState().start()
    leaving.setVoice(recording(audioPath))
    leaving.end()
  }
  await expect.poll(() => phone.files.exists(cachePath('d/voice'))).toBe(false)
  expect(await phone.files.exists(named)).toBe(true)
})

test.each([
  [100, true, 2],
  [100, false, 1],
  [133.4, false, 2],
  [134.6, true, 2],
  [0, true, 0],
])('the strip, left at %d while going forward: %s, rests at thumbnail %d', (offset, isForward, index) => {
  expect(restingIndex(offset, 67, isForward)).toBe(index)
})
