declare module '@echogarden/espeak-ng-emscripten' {
  /** Where a word begins, in the text (from 1) and in the sound (in milliseconds). */
  export interface SpeechMark {
    type: string
    text_position: number
    audio_position: number
  }

  /** Loads the speech synthesiser; in a browser with the data of its languages. */
  export default function createEspeak(options?: { getPreloadedPackage: () => ArrayBuffer }): Promise<{
    eSpeakNGWorker: new () => {
      samplerate: number
      set_voice(name: string): void
      set_pitch(percent: number): void
      set_rate(wordsPerMinute: number): void
      synthesize(
        text: string,
        hear: (samples: Int16Array<ArrayBuffer> | null, marks: SpeechMark[]) => void,
      ): void
    }
  }>
}
