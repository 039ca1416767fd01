declare module '@echogarden/espeak-ng-emscripten' {
  /** Loads the speech synthesiser. */
  export default function createEspeak(): Promise<{
    eSpeakNGWorker: new () => {
      samplerate: number
      set_voice(name: string): void
      set_pitch(percent: number): void
      synthesize(text: string, hear: (samples: Int16Array | null) => void): void
    }
  }>
}
