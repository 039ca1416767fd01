import { expect, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { ChangeSpeakerEvent, StopAISpeakerTTSCloneEvent } from '../../eventbus/events'
import { delivered } from '../../testing/delivery'
import { AISpeaker } from '../../model/ai_speaker'
import { RobotWakeUpState } from './waiting_dialogs'

test('the dialog closes when its voice is awake; whoever closes it too late ends the wait for speech', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  const [pop, stopWaiting] = [vi.fn<() => void>(), vi.fn<() => void>()]
  eventBus.on(StopAISpeakerTTSCloneEvent, stopWaiting)
  const open = () => new RobotWakeUpState().start({ speakerId: 'mine' }, pop)

  const dialog = open()
  eventBus.fire(new ChangeSpeakerEvent(AISpeaker.of({ id: 'other' })))
  await delivered()
  expect(pop).not.toHaveBeenCalled()
  eventBus.fire(new ChangeSpeakerEvent(AISpeaker.of({ id: 'mine' })))
  await delivered()
  expect(pop).toHaveBeenCalledTimes(1)
  dialog.end()

  open().close()
  await delivered()
  expect(stopWaiting).not.toHaveBeenCalled()
  const late = open()
  // As if the phone had slept: hardly a timer has run. What was pushed meanwhile is yet to come.
  vi.setSystemTime(Date.now() + 180_000)
  vi.advanceTimersByTime(10_000)
  expect(late.isTimeout).toBe(false)
  vi.advanceTimersByTime(1000)
  expect(late.isTimeout).toBe(true)
  late.close()
  await delivered()
  expect([pop.mock.calls.length, stopWaiting.mock.calls.length]).toEqual([3, 1])
})
