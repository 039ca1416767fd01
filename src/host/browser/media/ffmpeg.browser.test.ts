import { expect, test } from 'vitest'
import { open } from './ffmpeg'

test('a number among the arguments is taken for no file', async () => {
  const files = new Map([['clip', new Blob([new Uint8Array(32_000)])]])
  const read = async (path: string) => files.get(path)!
  const write = async (path: string, content: Blob) => void files.set(path, content)
  const ffmpeg = open({ files: { read, write }, emit() {} } as never)
  const command = '-y -f s16le -ar 16000 -ac 1 -i clip -map 0 sound.wav'
  expect(await ffmpeg.run({ arguments: command.split(' ') })).toBe(0)
  expect(files.get('sound.wav')!.size).toBeGreaterThan(32_000)
})
