import { expect, test } from 'vitest'
import { installMessenger } from './message'
import { runBusy } from './run_busy'

test('the flag is up during the work, keeps a second tap out, and goes down after a failure, which is told', async () => {
  const told: string[] = []
  installMessenger({ showSnackBar: text => void told.push(text), showToast() {} })
  const screen = { isBusy: false }
  let end = () => {}
  const first = runBusy(screen, 'isBusy', () => new Promise<void>(resolve => (end = resolve)))
  expect(screen.isBusy).toBe(true)
  expect(await runBusy(screen, 'isBusy', async () => 'second')).toBeUndefined()
  end()
  await first
  expect(await runBusy(screen, 'isBusy', async () => 'third')).toBe('third')
  const failing = runBusy(screen, 'isBusy', () => Promise.reject(new Error('disk')), '上传头像失败')
  await expect(failing).rejects.toThrow('disk')
  expect([screen.isBusy, told]).toEqual([false, ['上传头像失败']])
})
