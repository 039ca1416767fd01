// Runs on the sound thread: turns what the microphone hears into 16-bit samples.

/** 50 ms. */
const chunkLength = 800

declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: typeof AudioWorkletProcessor): void

class Recorder extends AudioWorkletProcessor {
  #chunk = new Int16Array(chunkLength)
  #length = 0
  #isDone = false

  constructor() {
    super()
    // Any message asks for the rest.
    this.port.onmessage = () => {
      this.#isDone = true
      this.#send()
      this.port.postMessage(null)
    }
  }

  process([input]: Float32Array[][]): boolean {
    for (const sample of this.#isDone ? [] : (input?.[0] ?? [])) {
      this.#chunk[this.#length++] = Math.max(-1, Math.min(1, sample)) * 0x7fff
      if (this.#length === chunkLength) this.#send()
    }
    return !this.#isDone
  }

  #send() {
    const samples = this.#chunk.slice(0, this.#length)
    this.port.postMessage(samples, [samples.buffer])
    this.#length = 0
  }
}

registerProcessor('recorder', Recorder)
