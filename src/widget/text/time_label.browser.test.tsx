import { render } from 'preact'
import { act } from 'preact/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent } from '../../eventbus/events'
import { AgeLabel, TimeLabel } from './time_label'

const seconds = (...date: [number, number, number, number, number]) => new Date(...date).getTime() / 1000

test('labels grow old by one timer, which wakes only for one that changes', async () => {
  vi.useFakeTimers({ now: new Date(2024, 2, 4, 22, 30), toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  const app = document.createElement('div')
  onTestFinished(() => {
    render(null, app)
    vi.useRealTimers()
  })
  const times = [seconds(2024, 2, 4, 22, 10), seconds(2024, 2, 3, 8, 0)]
  await act(() =>
    render(
      <>
        {times.map(time => (
          <p key={time}>
            <TimeLabel at={time} />
          </p>
        ))}
        <p>
          <AgeLabel at={times[1]!} />
        </p>
      </>,
      app,
    ),
  )
  const shown = () => [...app.children].map(({ textContent }) => textContent)
  expect([shown(), vi.getTimerCount()]).toEqual([['22:10', '昨天 08:00', '1天前'], 1])
  await act(() => void vi.advanceTimersToNextTimer())
  expect(new Date()).toEqual(new Date(2024, 2, 5))
  expect([shown(), vi.getTimerCount()]).toEqual([['昨天 22:10', '周日 08:00', '1天前'], 1])

  // The phone has slept for two days.
  vi.setSystemTime(new Date(2024, 2, 7, 9, 0))
  await act(async () => {
    eventBus.fire(new AppLifecycleStateChangeEvent('resumed'))
    await vi.advanceTimersByTimeAsync(1)
  })
  expect(shown()).toEqual(['周一 22:10', '周日 08:00', '4天前'])
})

test('on a phone whose clock is years behind, an age is looked at once a minute', async () => {
  const start = new Date(2020, 0, 1)
  vi.useFakeTimers({ now: start, toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  const app = document.createElement('div')
  onTestFinished(() => {
    render(null, app)
    vi.useRealTimers()
  })
  await act(() => render(<AgeLabel at={seconds(2024, 2, 4, 22, 10)} />, app))
  vi.advanceTimersToNextTimer()
  expect(Date.now() - start.getTime()).toBe(60_000)
})
