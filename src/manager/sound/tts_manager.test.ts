import { beforeEach, expect, test } from 'vitest'
import { installPhone } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { TtsEndEvent, TtsUnderlineProgressEvent } from '../../eventbus/events'
import { MemoryPhone } from '../../host/memory/memory_phone'
import { TtsManager } from './tts_manager'

const phone = new MemoryPhone()
const heard: unknown[] = []
const spoken: { utterance: number; text: string }[] = []
eventBus.on(TtsUnderlineProgressEvent, ({ id, start, end }) => heard.push([id, start, end]))
eventBus.on(TtsEndEvent, ({ id }) => heard.push([id, 'end']))

beforeEach(() => {
  installPhone(phone)
  heard.length = spoken.length = 0
  phone.methods.set('speech speak', utterance => void spoken.push(utterance as never))
  phone.methods.set('speech stop', () => {})
})

test.each([
  ['@张三@李四你好', '提到张三，李四，你好'],
  ['谢谢@张三', '谢谢提到张三'],
  ['[哈哈][爱心]走吧', '[哈哈]，[爱心]，表情，走吧'],
  ['好[哈哈]', '好[哈哈]表情，'],
  ['[某事]@王五走', '[某事]@王五走'],
])('%s is read as %s', (text, words) => {
  const atUsers = new Map([
    ['u1', '张三'],
    ['u2', '李四'],
  ])
  expect(TtsManager.formatContentText(atUsers, text)).toBe(words)
})

test('a text is spoken from where it was left, and what an earlier one still reports is ignored', async () => {
  await TtsManager.startTextToSpeech('old', '旧的')
  await TtsManager.startTextToSpeech('new', '她说了2次，说2次@我', { skipIndex: 2 })
  await TtsManager.startTextToSpeech('nothing', '')
  const [old, current] = spoken
  expect(current!.text).toBe('了两次，说2次 我')
  phone.emit('speech/event', { utterance: old!.utterance, isCompleted: true })
  phone.emit('speech/event', { utterance: current!.utterance, start: 1, end: 3 })
  phone.emit('speech/event', { utterance: current!.utterance, isCompleted: true })
  await expect.poll(() => heard.at(-1)).toEqual(['new', 'end'])
  expect(heard).toEqual([
    ['old', 0, 1],
    ['new', 2, 3],
    ['new', 3, 5],
    ['new', 'end'],
  ])
})

test('nothing is heard of a text that was stopped', async () => {
  await TtsManager.startTextToSpeech('a', '停')
  TtsManager.stopAll()
  phone.emit('speech/event', { utterance: spoken[0]!.utterance, isCompleted: true })
  await TtsManager.startTextToSpeech('b', '好')
  await expect.poll(() => heard).toContainEqual(['b', 0, 1])
  expect(heard).not.toContainEqual(['a', 'end'])
})

test('Chinese voices that need no network come by region', async () => {
  phone.methods.set('speech voices', () =>
    [
      ['a', 'zh-TW'],
      ['b', 'en-US'],
      ['c-network', 'zh-CN'],
      ['d', 'zh-CN'],
    ].map(([name, locale]) => ({ name, locale })),
  )
  expect((await TtsManager.getZhVoices()).map(({ name }) => name)).toEqual(['d', 'a'])
})
