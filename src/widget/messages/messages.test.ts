import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Messages } from './messages'

let messages: Messages
let shown: string[]

beforeEach(() => {
  vi.useFakeTimers()
  messages = new Messages()
  shown = []
  messages.changed = () => {
    const { current } = messages
    shown.push(current ? ('text' in current ? current.text : current.kind) : 'nothing')
  }
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('the same snack bar again within 3 s is dropped, and that changes nothing', () => {
  for (let time = 0; time <= 8; time += 2) {
    messages.showSnackBar('失败')
    vi.advanceTimersByTime(2000)
  }
  expect(shown.filter(text => text === '失败')).toHaveLength(3)

  shown = []
  for (const text of ['甲', '乙', '甲']) messages.showSnackBar(text)
  messages.showToast('甲', 3)
  messages.showToast('甲', 3)
  expect(shown).toEqual(['甲', '乙', '甲', '甲', '甲'])
})

test('a clock set back silences nothing', () => {
  messages.showSnackBar('失败')
  vi.advanceTimersByTime(5000)
  vi.setSystemTime(0)
  messages.showSnackBar('失败')
  expect(shown).toEqual(['失败', 'nothing', '失败'])
})

test('a message takes the place of the last one and stays for its own time', () => {
  messages.showSnackBar('短')
  vi.advanceTimersByTime(2900)
  messages.showToast('长', 5)
  vi.advanceTimersByTime(4900)
  expect(shown).toEqual(['短', '长'])
  vi.advanceTimersByTime(100)
  expect(messages.current).toBeUndefined()
})

test('the time of what is said while nobody looks begins when the user is back', () => {
  const page = Object.assign(new EventTarget(), { hidden: true })
  vi.stubGlobal('document', page)
  messages = new Messages()
  messages.showSnackBar('上传语音失败')
  vi.advanceTimersByTime(60_000)
  page.hidden = false
  page.dispatchEvent(new Event('visibilitychange'))
  vi.advanceTimersByTime(2900)
  expect(messages.current).toMatchObject({ text: '上传语音失败' })
  vi.advanceTimersByTime(100)
  expect(messages.current).toBeUndefined()
})
