import core from '@ffmpeg/core?url'
import wasm from '@ffmpeg/core/wasm?url'
import { FFmpeg } from '@ffmpeg/ffmpeg'
import type { Host } from '.'

let loaded: Promise<FFmpeg> | undefined

/** 32 MB, so it stays once it is there. */
async function load(): Promise<FFmpeg> {
  const ffmpeg = new FFmpeg()
  await ffmpeg.load({ coreURL: core, wasmURL: wasm })
  return ffmpeg
}

function ready(): Promise<FFmpeg> {
  loaded ??= load()
  loaded.catch(() => (loaded = undefined))
  return loaded
}

let files = 0
/** FFmpeg has a small file system of its own. It tells formats by extensions, too. */
const nameFor = (path: string) => `${files++}${/\.\w+$/.exec(path)?.[0] ?? ''}`

export function open(host: Host) {
  async function withFile<T>(path: string, use: (ffmpeg: FFmpeg, name: string) => Promise<T>): Promise<T> {
    const ffmpeg = await ready()
    const name = nameFor(path)
    await ffmpeg.writeFile(name, new Uint8Array(await (await host.files.read(path)).arrayBuffer()))
    try {
      return await use(ffmpeg, name)
    } finally {
      await ffmpeg.deleteFile(name)
    }
  }

  return {
    /** Takes a command's arguments, with one file to read after "-i" and the file to write at their end. */
    run({ arguments: args }: { arguments: string[] }): Promise<number> {
      const input = args.indexOf('-i') + 1
      const target = args.at(-1)!
      return withFile(args[input]!, async (ffmpeg, source) => {
        const output = nameFor(target)
        const code = await ffmpeg.exec(args.with(input, source).with(-1, output))
        if (code !== 0) return code
        await host.files.write(target, (await ffmpeg.readFile(output)) as Uint8Array<ArrayBuffer>)
        await ffmpeg.deleteFile(output)
        return 0
      })
    },

    /** What FFprobe says of a file as a whole, in its own words. */
    probe: ({ path }: { path: string }): Promise<Record<string, string>> =>
      withFile(path, async (ffmpeg, source) => {
        const output = nameFor('.json')
        const show = ['-v', 'error', '-show_entries', 'format=duration,size', '-of', 'json']
        // Its return code is -1 whatever happens.
        await ffmpeg.ffprobe([...show, source, '-o', output])
        const found = JSON.parse(String(await ffmpeg.readFile(output, 'utf8'))) as { format?: object }
        await ffmpeg.deleteFile(output)
        return { ...found.format }
      }),
  }
}
