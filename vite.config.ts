import { defineConfig, type Plugin } from 'vite'
import { appFiles } from './scripts/app_files.ts'
import { firstScreenHints } from './scripts/first_screen.ts'
import { mandarinVoice, synthesiserForPages } from './scripts/mandarin_voice.ts'
import { sourceMaps } from './scripts/source_maps.ts'

/** What the sign-in page and home have in common beyond the app's root. Neither is to need the other's file. */
const ofBothFirstScreens = /^\0@oxc-project|\/(page_state\.tsx|system_bars\.ts|graphemes\.ts)$/

/**
 * The app in a few files, since each costs a phone a round trip. A group takes what its files import, too, unless an
 * earlier one has it. A start needs 'app' with 'login' or 'home'; what acts on messages follows once it can be seen.
 */
const groups = [
  { name: 'app', test: (id: string) => id.endsWith('/src/main.tsx') || ofBothFirstScreens.test(id) },
  { name: 'login', test: /\/login_page\.tsx$/ },
  { name: 'home', test: /\/(home|message_list)_page\.tsx$/ },
  { name: 'messages', test: /\/(push_dispatch|synchronise)\.ts$/ },
  { name: 'phone', test: /\/media\/(speech|notifications)\.ts$/ },
  { name: 'routes', test: /\/routes\.ts$/ },
  { name: 'conversation', test: /\/chat_page\.tsx$/ },
  { name: 'shared', test: /\/src\//, minShareCount: 2 },
  // One for each area of screens that is worth a file.
  { name: (id: string) => /\/src\/page\/(\w+)\//.exec(id)?.[1] ?? null, minSize: 20_000 },
  { name: 'others', test: /\/src\// },
]

/** A header with other letters can't be sent, and no request with it. */
const checkedHeaders: Plugin = {
  name: 'checked headers',
  configResolved({ env }) {
    for (const name of ['VITE_APP_NAME', 'VITE_LOCALE_NAME'])
      if (/[^ -~]/.test(String(env[name] ?? ''))) throw new Error(`${name} may hold Latin letters only`)
  },
}

/** On a busy machine every build would be said to be slow. */
const checks = { pluginTimings: false }

export default defineConfig({
  plugins: [checkedHeaders, mandarinVoice(), firstScreenHints(), sourceMaps(), appFiles()],
  // With a later target decorators would stay in the output, and Chromium can't parse them.
  oxc: { target: 'es2022', jsx: { runtime: 'automatic', importSource: 'preact' } },
  build: {
    target: 'es2022',
    outDir: 'dist/app',
    emptyOutDir: true,
    // Chromium needs none.
    modulePreload: { polyfill: false },
    rolldownOptions: {
      checks,
      // Of the icons, 'home' takes only the files whose icons it shows.
      treeshake: { moduleSideEffects: [{ test: /\/icons\/\w+\.ts$/, sideEffects: false }] },
      output: { codeSplitting: { groups } },
    },
  },
  // They bring their own wasm or data next to their script; bundling them beforehand would lose it.
  optimizeDeps: {
    exclude: ['@sqlite.org/sqlite-wasm', '@ffmpeg/ffmpeg', '@echogarden/espeak-ng-emscripten'],
    // Found late, they would be bundled apart, and preact would exist twice.
    rolldownOptions: { transform: { jsx: { runtime: 'automatic', importSource: 'preact' } } },
    include: [
      'preact',
      'preact/hooks',
      'preact/jsx-runtime',
      'preact/jsx-dev-runtime',
      'mediabunny',
      'qr/decode.js',
    ],
  },
  worker: {
    format: 'es',
    plugins: () => [synthesiserForPages()],
    // The service worker keeps its address from version to version, at the root of all that it serves.
    rolldownOptions: {
      checks,
      output: {
        entryFileNames: ({ name }) => (name === 'service_worker' ? '[name].js' : 'assets/[name]-[hash].js'),
      },
    },
  },
  server: { host: '127.0.0.1', strictPort: false, headers: { 'Service-Worker-Allowed': '/' } },
})
