/// <reference lib="webworker" />
import core from '@ffmpeg/core?url'
import wasm from '@ffmpeg/core/wasm?url'

// Runs FFmpeg, one command at a time. Its files stay outside its memory: an hour of samples would fill a cheap phone's.

export interface Command {
  tool: 'exec' | 'ffprobe'
  args: string[]
  /** What it reads, by the name that stands among its arguments. */
  source: { name: string; file: Blob }
  /** The name of what it writes. */
  output: string
}
export interface Outcome {
  code: number
  output: Blob
}

type Transfer = (
  stream: unknown,
  memory: Int8Array<ArrayBuffer>,
  place: number,
  length: number,
  at: number,
) => number
interface OpenFile {
  usedBytes: number
  stream_ops: { read: Transfer; write: Transfer }
}
/** As far as it is used here. */
interface FFmpegCore {
  exec(...args: string[]): number
  ffprobe(...args: string[]): number
  reset(): void
  FS: {
    filesystems: Record<'WORKERFS', object>
    mkdir(path: string): void
    mount(system: object, options: object, path: string): void
    unmount(path: string): void
    writeFile(path: string, content: string): void
    lookupPath(path: string): { node: OpenFile }
    unlink(path: string): void
  }
}

const sourceFolder = '/source'
/** In bytes: so much is read at once, and what is written gathers until it is worth handing over. */
const pieceLength = 1e6

async function load(): Promise<FFmpegCore> {
  const { default: create } = await import(/* @vite-ignore */ core)
  // This is how it is told where its other half lies.
  const ffmpeg = await create({ mainScriptUrlOrBlob: `#${btoa(JSON.stringify({ wasmURL: wasm }))}` })
  ffmpeg.FS.mkdir(sourceFolder)
  return ffmpeg
}

/** Reads `content` in larger pieces than FFmpeg asks for: each takes the browser some milliseconds. */
function readAhead(file: OpenFile, content: Blob) {
  const reader = new FileReaderSync()
  let start = 0
  let piece = new Int8Array()
  file.stream_ops = {
    ...file.stream_ops,
    read(_, memory, to, length, at) {
      if (at < start || at >= start + piece.length) {
        piece = new Int8Array(reader.readAsArrayBuffer(content.slice(at, at + pieceLength)))
        start = at
      }
      const part = piece.subarray(at - start, at - start + length)
      memory.set(part, to)
      return part.length
    },
  }
}

/** Hands over what is written to `file` as it comes, and answers what gives all of it. */
function collect(file: OpenFile): () => Blob {
  let whole = new Blob()
  let pieces: Int8Array<ArrayBuffer>[] = []
  let gathered = 0
  const handOver = () => {
    whole = new Blob([whole, ...pieces])
    pieces = []
    gathered = 0
  }
  file.stream_ops = {
    ...file.stream_ops,
    write(_, memory, from, length, at) {
      const piece = memory.slice(from, from + length)
      if (at === file.usedBytes) {
        pieces.push(piece)
        gathered += length
        if (gathered >= pieceLength) handOver()
      } else {
        // Some formats complete their beginning at the end.
        handOver()
        whole = new Blob([whole.slice(0, at), piece, whole.slice(at + length)])
      }
      file.usedBytes = Math.max(file.usedBytes, at + length)
      return length
    },
  }
  return () => {
    handOver()
    return whole
  }
}

let loading: Promise<FFmpegCore> | undefined

async function run({ tool, args, source, output }: Command): Promise<Outcome> {
  const ffmpeg = await (loading ??= load())
  const { FS } = ffmpeg
  FS.mount(FS.filesystems.WORKERFS, { blobs: [{ name: source.name, data: source.file }] }, sourceFolder)
  readAhead(FS.lookupPath(`${sourceFolder}/${source.name}`).node, source.file)
  FS.writeFile(output, '')
  const written = collect(FS.lookupPath(output).node)
  const code = ffmpeg[tool](...args.map(arg => (arg === source.name ? `${sourceFolder}/${arg}` : arg)))
  ffmpeg.reset()
  FS.unlink(output)
  FS.unmount(sourceFolder)
  return { code, output: written() }
}

addEventListener('message', ({ data }: MessageEvent<Command>) => {
  run(data).then(
    outcome => postMessage({ outcome }),
    (error: unknown) => postMessage({ error: String(error) }),
  )
})
