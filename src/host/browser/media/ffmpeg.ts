import core from '@ffmpeg/core?url'
import wasm from '@ffmpeg/core/wasm?url'
import { FFmpeg } from '@ffmpeg/ffmpeg'
import { Turns } from '../../../utils/turns'
import type { Host } from '.'

/** An instance wears out: after some dozens of commands its memory is broken. A new one takes half a second. */
const commandsPerInstance = 20

let instance: { ffmpeg: FFmpeg; commands: number } | undefined
const turns = new Turns()

/** Runs one command, after those that were asked for before. */
function inTurn<T>(command: (ffmpeg: FFmpeg) => Promise<T>): Promise<T> {
  return turns.take(async () => {
    const current = (instance ??= { ffmpeg: new FFmpeg(), commands: 0 })
    try {
      if (!current.ffmpeg.loaded) await current.ffmpeg.load({ coreURL: core, wasmURL: wasm })
      const result = await command(current.ffmpeg)
      if (++current.commands === commandsPerInstance) retire()
      return result
    } catch (error) {
      retire()
      throw error
    }
  })
}

function retire() {
  instance?.ffmpeg.terminate()
  instance = undefined
}

let files = 0
/** FFmpeg has a small file system of its own. It tells formats by extensions, too. */
const nameFor = (path: string) => `${files++}${/\.\w+$/.exec(path)?.[0] ?? ''}`

export function open(host: Host) {
  async function withFile<T>(path: string, use: (ffmpeg: FFmpeg, name: string) => Promise<T>): Promise<T> {
    const bytes = new Uint8Array(await (await host.files.read(path)).arrayBuffer())
    return inTurn(async ffmpeg => {
      const name = nameFor(path)
      await ffmpeg.writeFile(name, bytes)
      const result = await use(ffmpeg, name)
      await ffmpeg.deleteFile(name)
      return result
    })
  }

  return {
    load: () => inTurn(async () => {}),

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
