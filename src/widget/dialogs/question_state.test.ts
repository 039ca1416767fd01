import { expect, onTestFinished, test, vi } from 'vitest'
import { QuestionState } from './question_state'

test('what was confirmed holds the user for ten seconds, however often he confirms it, and no longer', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  let finish = () => {}
  class Question extends QuestionState<void> {
    confirm = () => this.run(() => new Promise<void>(end => (finish = end)))
  }
  const question = new Question().start()
  const mayLeave = [question.onBack()]
  void question.confirm()
  for (const time of [9000, 2000]) {
    vi.advanceTimersByTime(time)
    void question.confirm()
    mayLeave.push(question.onBack())
  }
  finish()
  await vi.advanceTimersByTimeAsync(0)
  void question.confirm()
  mayLeave.push(question.onBack())
  expect(mayLeave).toEqual([true, false, true, false])
})
