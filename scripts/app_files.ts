import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

const worker = 'service_worker.js'
/** Megabytes that only few will ever need are fetched when they do. */
const isRare = (name: string) => /ffmpeg-core|voice_worker|\.voice$/.test(name)
/** SQLite brings these along for ways of working that we don't use. */
const isNeverLoaded = (name: string) => /sqlite3-(worker1|opfs-async-proxy)/.test(name)

/**
 * Writes into the service worker what it keeps on the phone: a version, and the paths of all the app's files, code
 * before pictures.
 */
export function appFiles(): Plugin {
  let publicFolder = ''
  return {
    name: 'app-files',
    apply: 'build',
    configResolved: config => void (publicFolder = config.publicDir),
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const script = bundle[worker]
        if (script?.type !== 'asset') return
        const contents = new Map<string, string | Uint8Array>()
        for (const [name, file] of Object.entries(bundle))
          if (file !== script && !isRare(name) && !isNeverLoaded(name))
            contents.set(name, file.type === 'chunk' ? file.code : file.source)
        for (const name of readdirSync(publicFolder, { recursive: true, encoding: 'utf8' }))
          if (statSync(join(publicFolder, name)).isFile())
            contents.set(name, readFileSync(join(publicFolder, name)))
        const version = createHash('sha256')
        for (const [name, content] of contents) version.update(name).update(content)
        const paths = [...contents.keys()]
          .filter(name => name !== 'index.html')
          .map(name => `/${encodeURI(name)}`)
        const list = [version.digest('hex').slice(0, 12), ...paths].join(' ')
        script.source = script.source.toString().replace('%APP_FILES%', list)
      },
    },
  }
}
