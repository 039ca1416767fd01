import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BaseResponse } from '../net/response/base_response'
import { SendCodeButtonState, SendCodeState } from './send_code_state'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('another code can be requested 61 seconds after the last, on a phone that slept, too', async () => {
  const button = new SendCodeButtonState()
  const send = vi.fn<() => Promise<BaseResponse>>().mockResolvedValue(new BaseResponse(0, ''))
  const shown = () => [SendCodeState[button.state], button.seconds]
  const requested = button.request(send)
  expect(shown()).toEqual(['Loading', 0])
  await requested
  vi.advanceTimersByTime(1000)
  expect(shown()).toEqual(['CountDown', 59])
  await button.request(send)
  expect(send).toHaveBeenCalledTimes(1)
  vi.setSystemTime(Date.now() + 58_000)
  vi.advanceTimersByTime(1000)
  expect(shown()).toEqual(['CountDown', 0])
  vi.advanceTimersByTime(1000)
  expect(shown()).toEqual(['Clickable', 0])
})
