import { waveFile } from './speech'

// The editor's music and sound effects, computed note by note.

const sampleRate = 22_050
const turn = 2 * Math.PI

/** The sound of a note, so many seconds after it was struck. */
type Instrument = (hertz: number, time: number) => number

const piano: Instrument = (hertz, time) =>
  (Math.sin(turn * hertz * time) + 0.4 * Math.sin(2 * turn * hertz * time) * Math.exp(-3 * time)) *
  Math.exp(-2.5 * time)
const musicBox: Instrument = (hertz, time) =>
  (Math.sin(2 * turn * hertz * time) + 0.2 * Math.sin(8 * turn * hertz * time) * Math.exp(-9 * time)) *
  Math.exp(-3 * time)
const marimba: Instrument = (hertz, time) =>
  (Math.sin(turn * hertz * time) + 0.5 * Math.sin(4 * turn * hertz * time) * Math.exp(-25 * time)) *
  Math.exp(-7 * time)
const bubble: Instrument = (hertz, time) =>
  Math.sin(turn * hertz * time * (1 + 9 * time)) * Math.exp(-16 * time)
const drum: Instrument = (hertz, time) =>
  Math.sin((turn * hertz * (1 - Math.exp(-9 * time))) / 9 + turn * 50 * time) * Math.exp(-8 * time)

/** When it is struck, in seconds, and how high, in semitones above middle C. */
type Note = [time: number, pitch: number]

export interface Tune {
  seconds: number
  instrument: Instrument
  notes: Note[]
}

const inTurn = (step: number, pitches: number[]) => pitches.map((pitch, index): Note => [index * step, pitch])

const chords = {
  C: [0, 4, 7, 12],
  F: [-3, 0, 5, 9],
  G: [-1, 2, 7, 11],
  Am: [-3, 0, 4, 9],
  Em: [-1, 4, 7, 11],
}

/** Each bar is a chord, whose notes `figure` plays in turn over its bass. The last bar rings out. */
function song(
  instrument: Instrument,
  barLength: number,
  figure: number[],
  ...round: (keyof typeof chords)[]
): Tune {
  const bars = [...round, ...round, ...round].map(name => chords[name])
  const pitches = bars.flatMap((chord, bar) =>
    (bar % 2 ? figure.toReversed() : figure).map(index => chord[index]!),
  )
  const basses = bars.map(chord => chord[0]! - 12)
  const end = bars.length * barLength
  const notes = [...inTurn(barLength / figure.length, pitches), ...inTurn(barLength, basses)]
  return {
    seconds: Math.round(end + 2),
    instrument,
    notes: [...notes, ...bars[0]!.map((pitch): Note => [end, pitch])],
  }
}

export const tunes = {
  morning: song(piano, 2, [0, 1, 2, 3, 2, 3, 1, 2], 'C', 'G', 'Am', 'F'),
  stars: song(musicBox, 2.4, [3, 1, 2, 0, 2, 1], 'Am', 'F', 'C', 'G'),
  outing: song(marimba, 1.4, [0, 2, 1, 2, 3, 2, 3, 1], 'C', 'F', 'G', 'C'),
  seaside: song(piano, 3, [0, 2, 3, 1, 2, 3], 'F', 'G', 'Em', 'Am'),
  doorbell: { seconds: 2, instrument: piano, notes: inTurn(0.45, [16, 12]) },
  success: { seconds: 2, instrument: musicBox, notes: inTurn(0.11, [0, 4, 7, 12, 16]) },
  bubbles: { seconds: 1, instrument: bubble, notes: inTurn(0.16, [5, 12, 8, 17]) },
  drums: { seconds: 2, instrument: drum, notes: inTurn(0.2, [-5, -5, -8, -8, -12, -12, -17]) },
} satisfies Record<string, Tune>

/** In seconds. Without the first a note would click. */
const attack = 0.004
const longestNote = 2
const loudest = 0.7 * 0x7fff

export const sizeOf = ({ seconds }: Tune) => seconds * sampleRate * 2

/** As a WAV file. */
export function play({ seconds, instrument, notes }: Tune): Buffer {
  const mix = new Float32Array(seconds * sampleRate)
  for (const [start, pitch] of notes) {
    const first = Math.round(start * sampleRate)
    const hertz = 261.63 * 2 ** (pitch / 12)
    for (let at = first; at < Math.min(mix.length, first + longestNote * sampleRate); at++) {
      const time = (at - first) / sampleRate
      mix[at]! += instrument(hertz, time) * Math.min(1, time / attack)
    }
  }
  const peak = mix.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  const samples = Int16Array.from(mix, sample => (sample / peak) * loudest)
  return waveFile(Buffer.from(samples.buffer), sampleRate)
}
