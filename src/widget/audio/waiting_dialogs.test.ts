import { expect, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { ChangeSpeakerEvent, StopAISpeakerTTSCloneEvent } from '../../eventbus/events'
import { AISpeaker } from '../../model/ai_speaker'
import { RobotWakeUpState } from './waiting_dialogs'

const turn = () => new Promise(resolve => setImmediate(resolve))

test('the dialog closes when its voice is awake; whoever closes it too late ends the wait for speech', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const [pop, stopWaiting] = [vi.fn<() => void>(), vi.fn<() => void>()]
  eventBus.on(StopAISpeakerTTSCloneEvent, stopWaiting)
  const open = () => new RobotWakeUpState().start({ speakerId: 'mine' }, pop)

  const dialog = open()
  eventBus.fire(new ChangeSpeakerEvent(AISpeaker.of({ id: 'other' })))
  await turn()
  expect(pop).not.toHaveBeenCalled()
  eventBus.fire(new ChangeSpeakerEvent(AISpeaker.of({ id: 'mine' })))
  await turn()
  expect(pop).toHaveBeenCalledTimes(1)
  dialog.end()

  open().close()
  await turn()
  expect(stopWaiting).not.toHaveBeenCalled()
  const late = open()
  vi.advanceTimersByTime(180_000)
  expect(late.isTimeout).toBe(true)
  late.close()
  await turn()
  expect([pop.mock.calls.length, stopWaiting.mock.calls.length]).toEqual([3, 1])
})
