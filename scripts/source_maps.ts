import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { Plugin } from 'vite'

/** Has the build write source maps, and puts them beside the app's folder: nobody is to serve them. */
export const sourceMaps = (): Plugin => ({
  name: 'source-maps',
  apply: (_config, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
  config: () => ({ build: { sourcemap: 'hidden' } }),
  generateBundle: {
    order: 'post',
    handler({ dir }, bundle) {
      const folder = `${dir}.maps`
      rmSync(folder, { recursive: true, force: true })
      mkdirSync(folder, { recursive: true })
      for (const [name, file] of Object.entries(bundle)) {
        if (file.type !== 'asset' || !name.endsWith('.map')) continue
        writeFileSync(join(folder, basename(name)), file.source)
        delete bundle[name]
      }
    },
  },
})
