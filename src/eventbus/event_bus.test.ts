import { expect, test } from 'vitest'
import { eventBus } from './event_bus'

class Note {
  constructor(readonly text: string) {}
}
class OtherNote {
  readonly text = 'other'
}

test('an event reaches, later and in order, those who listened when it was fired and still do', async () => {
  const heard: string[] = []
  const hear = (name: string) => eventBus.on(Note, ({ text }) => heard.push(`${name} ${text}`))
  const cancels = [hear('a'), hear('b')]
  eventBus.fire(new Note('1'))
  cancels.push(hear('late'))
  eventBus.fire(new OtherNote())
  eventBus.fire(new Note('2'))
  cancels[1]!()
  expect(heard).toEqual([])
  await expect.poll(() => heard).toEqual(['a 1', 'a 2', 'late 2'])
  for (const cancel of cancels) cancel()
})

test('news that nobody has heard yet isn’t told twice, and reaches whoever listens by now', async () => {
  const heard: string[] = []
  const cancels = [eventBus.on(OtherNote, () => heard.push('early'))]
  eventBus.fireOnce(new OtherNote())
  cancels.push(eventBus.on(OtherNote, () => heard.push('late')))
  eventBus.fireOnce(new OtherNote())
  await expect.poll(() => heard).toEqual(['early', 'late'])
  eventBus.fireOnce(new OtherNote())
  await expect.poll(() => heard).toHaveLength(4)
  for (const cancel of cancels) cancel()
})
