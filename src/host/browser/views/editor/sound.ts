import { durationOf, type Edit, second, type Sound, type Span, timeInFile } from './edit'
import type { Studio } from './studio'
import type { Samples } from './worker/sources'

/** Decoded sound takes 23 MB a minute, so a longer video is heard a minute at a time. One that can be exported is whole. */
const stretchLength = 60 * second
const mixRate = 48_000

/** The minute of the video in which a time lies. */
export function stretchAt({ clips }: Edit, time: number): Span {
  const start = time - (time % stretchLength)
  return { start, end: Math.min(start + stretchLength, durationOf(clips)) }
}

interface Decoded {
  path: string
  from: number
  to: number
  buffer: Promise<AudioBuffer | undefined>
}

/** A sound with its samples, which begin at that time of its file. */
type ReadySound = Sound & { buffer: AudioBuffer; bufferStart: number }

function bufferOf({ sampleRate, channels }: Samples): AudioBuffer {
  const buffer = new AudioBuffer({
    sampleRate,
    numberOfChannels: channels.length,
    length: channels[0]!.length,
  })
  channels.forEach((channel, index) => buffer.copyToChannel(channel, index))
  return buffer
}

/** Keeps the samples of what was last asked for, so that splitting, moving or quietening a sound decodes nothing. */
export class SoundStore {
  #kept: Decoded[] = []

  constructor(private readonly studio: Studio) {}

  /** The sounds of an edit within a span, cut to it. Clips without sound are left out. */
  async load({ sounds }: Edit, span: Span): Promise<ReadySound[]> {
    const parts = sounds.flatMap(sound => {
      const [start, end] = [Math.max(sound.start, span.start), Math.min(sound.end, span.end)]
      const [from, to] = [timeInFile(sound, start), timeInFile(sound, end)]
      return from < to ? { ...sound, start, end, from, to } : []
    })
    const used = parts.map(part => this.#decoded(part))
    this.#kept = [...new Set(used)]
    const buffers = await Promise.all(used.map(({ buffer }) => buffer))
    return parts.flatMap((part, index) => {
      const buffer = buffers[index]
      return buffer ? { ...part, buffer, bufferStart: used[index]!.from } : []
    })
  }

  #decoded({ path, from, to }: Sound): Decoded {
    const known = this.#kept.find(kept => kept.path === path && kept.from <= from && to <= kept.to)
    if (known) return known
    const buffer = this.studio.run('readSound', path, from, to).then(samples => samples && bufferOf(samples))
    const decoded = { path, from, to, buffer }
    buffer.catch(() => (this.#kept = this.#kept.filter(kept => kept !== decoded)))
    this.#kept.push(decoded)
    return decoded
  }
}

/** Lets the video be heard from a time on, beginning at `when` of the context's clock: for the preview and the export. */
export function scheduleSound(context: BaseAudioContext, sounds: ReadySound[], from: number, when: number) {
  for (const sound of sounds) {
    const { buffer, bufferStart, speed, volume, to } = sound
    const start = Math.max(from, sound.start)
    if (start >= sound.end) continue
    const first = timeInFile(sound, start)
    const source = new AudioBufferSourceNode(context, { buffer, playbackRate: speed })
    source.connect(new GainNode(context, { gain: volume })).connect(context.destination)
    source.start(when + (start - from) / second, (first - bufferStart) / second, (to - first) / second)
  }
}

/** The whole sound of a video. It is mixed on the page, since workers have no audio contexts. */
export async function mix(edit: Edit, store: SoundStore): Promise<Samples> {
  const end = durationOf(edit.clips)
  const context = new OfflineAudioContext(2, Math.ceil((end / second) * mixRate), mixRate)
  scheduleSound(context, await store.load(edit, { start: 0, end }), 0, 0)
  const mixed = await context.startRendering()
  return { sampleRate: mixRate, channels: [mixed.getChannelData(0), mixed.getChannelData(1)] }
}
