import { defineConfig } from 'vite'

export default defineConfig({
  // With a later target decorators would stay in the output, and Chromium can't parse them.
  oxc: { target: 'es2022', jsx: { runtime: 'automatic', importSource: 'preact' } },
  build: { target: 'es2022', outDir: 'dist/app', emptyOutDir: true },
  // Both bring their own wasm next to their script; bundling them beforehand would lose it.
  optimizeDeps: {
    exclude: ['@sqlite.org/sqlite-wasm', '@ffmpeg/ffmpeg'],
    // Found late, they would be bundled apart, and preact would exist twice.
    rolldownOptions: { transform: { jsx: { runtime: 'automatic', importSource: 'preact' } } },
    include: ['preact', 'preact/hooks', 'preact/jsx-runtime', 'preact/jsx-dev-runtime'],
  },
  worker: { format: 'es' },
  server: { host: '127.0.0.1', strictPort: false },
})
