import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { gzipSync } from 'node:zlib'
import type { Plugin } from 'vite'

/** What the synthesiser needs for Chinese texts, English words in them included. */
const needed = /\/((cmn|en)_dict|lang\/(sit\/cmn|gmw\/en)|intonations|phon\w+)$/

/** The synthesiser's data for a hundred languages, with all others blanked out: 1 MB in place of 24. */
function voiceData(): Buffer {
  const script = fileURLToPath(import.meta.resolve('@echogarden/espeak-ng-emscripten'))
  const all = readFileSync(script.replace(/\.js$/, '.data'))
  const kept = Buffer.alloc(all.length)
  for (const [, name, start, end] of readFileSync(script, 'utf8').matchAll(
    /filename:"([^"]+)",start:(\d+),end:(\d+)/g,
  ))
    if (needed.test(name!)) all.copy(kept, Number(start), Number(start), Number(end))
  return gzipSync(kept)
}

/** Puts the data of the built-in voice beside the app, as /mandarin.voice. */
export const mandarinVoice = (): Plugin => ({
  name: 'mandarin-voice',
  configureServer({ middlewares }) {
    middlewares.use('/mandarin.voice', (_request, response) => void response.end(voiceData()))
  },
  generateBundle() {
    this.emitFile({ type: 'asset', fileName: 'mandarin.voice', source: voiceData() })
  },
})

/** Takes out what the synthesiser does in Node, which the build would warn of. For the worker in which it runs. */
export const synthesiserForPages = (): Plugin => ({
  name: 'synthesiser-for-pages',
  transform: {
    filter: { id: /espeak-ng\.js$/ },
    handler: code => ({
      code: code
        .replace('await import("module")', '{}')
        .replace('new URL("espeak-ng.wasm",import.meta.url).href', '""'),
      map: null,
    }),
  },
})
