import { Turns } from '../../../utils/turns'
import type { Host } from '.'
import type { Command, Outcome } from './ffmpeg_worker'

/** An instance wears out: after some dozens of commands its memory is broken. A new one takes half a second. */
const commandsPerInstance = 20

let instance: { worker: Worker; commands: number } | undefined
/** One command at a time, from reading its file to writing the other: the next one may read or replace that. */
const turns = new Turns()

async function execute(command: Command): Promise<Outcome> {
  instance ??= {
    worker: new Worker(new URL('./ffmpeg_worker.ts', import.meta.url), { type: 'module' }),
    commands: 0,
  }
  try {
    const outcome = await ask(instance.worker, command)
    if (++instance.commands === commandsPerInstance) retire()
    return outcome
  } catch (error) {
    retire()
    throw error
  }
}

const ask = (worker: Worker, command: Command) =>
  new Promise<Outcome>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<{ outcome: Outcome } | { error: string }>) =>
      'error' in data ? reject(new Error(data.error)) : resolve(data.outcome)
    worker.onerror = () => reject(new Error('FFmpeg could not be loaded'))
    worker.postMessage(command)
  })

function retire() {
  instance?.worker.terminate()
  instance = undefined
}

/** What any command needs comes with it. */
const leastCommand: Command = {
  tool: 'exec',
  args: ['-version'],
  source: { name: 'nothing', file: new Blob() },
  output: 'nothing',
}

let files = 0
/**
 * FFmpeg has a small file system of its own. It tells formats by extensions, too. No other argument may look like a name,
 * as a number would.
 */
const nameFor = (path: string) => `file${files++}${/\.\w+$/.exec(path)?.[0] ?? ''}`

export function open(host: Host) {
  /** The arguments follow from the names of what the command reads and writes. */
  async function convert(
    tool: Command['tool'],
    [path, target]: [string, string],
    argumentsFor: (source: string, output: string) => string[],
  ): Promise<Outcome> {
    const [name, output] = [nameFor(path), nameFor(target)]
    const source = { name, file: await host.files.read(path) }
    return execute({ tool, args: argumentsFor(name, output), source, output })
  }

  return {
    async load() {
      await turns.take(() => execute(leastCommand))
    },

    /** Takes a command's arguments, with one file to read after "-i" and the file to write at their end. */
    run({ arguments: args }: { arguments: string[] }): Promise<number> {
      const input = args.indexOf('-i') + 1
      const target = args.at(-1)!
      return turns.take(async () => {
        const { code, output } = await convert('exec', [args[input]!, target], (source, name) =>
          args.with(input, source).with(-1, name),
        )
        if (code === 0) await host.files.write(target, output)
        return code
      })
    },

    /** What FFprobe says of a file as a whole, in its own words. */
    async probe({ path }: { path: string }): Promise<Record<string, string>> {
      const show = ['-v', 'error', '-show_entries', 'format=duration,size', '-of', 'json']
      // Its return code is -1 whatever happens.
      const { output } = await turns.take(() =>
        convert('ffprobe', [path, '.json'], (source, name) => [...show, source, '-o', name]),
      )
      const found = JSON.parse(await output.text()) as { format?: object }
      return { ...found.format }
    },
  }
}
