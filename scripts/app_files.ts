import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

const worker = 'service_worker.js'
/** Megabytes that only few will ever need are fetched when they do. */
const isRare = (name: string) => /ffmpeg-core|voice_worker|\.voice$/.test(name)
/** SQLite brings these along for ways of working that we don't use. */
const isNeverLoaded = (name: string) => /sqlite3-(worker1|opfs-async-proxy)/.test(name)
/** Only an installation asks for the large icons, and it needs a network anyway. */
const isForOthers = (name: string) => /_512\.png$|LICENSE$/.test(name)
const isDatabase = (name: string) => name.endsWith('.wasm')
const isPicture = (name: string) => name.endsWith('.png')

const pathOf = (name: string) => `/${encodeURI(name)}`

/** What lies in a folder as it is, by name. */
function readFolder(folder: string): [name: string, content: Buffer][] {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(name => !isForOthers(name) && statSync(join(folder, name)).isFile())
    .map(name => [name, readFileSync(join(folder, name))])
}

/** All in one file, and where in it each begins and ends. */
function joinPictures(pictures: [name: string, content: Buffer][]) {
  let end = 0
  const places = pictures.map(([name, { length }]) => `${pathOf(name)}:${end}:${(end += length)}`)
  return { source: Buffer.concat(pictures.map(([, content]) => content)), places }
}

/**
 * Writes into the service worker what it keeps on the phone: a version, and the paths of the app's files, the database
 * first and the pictures last. These come in one file, since a request for each would take longer than its bytes.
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
        const files = readFolder(publicFolder)
        for (const [name, content] of files) if (!isPicture(name)) contents.set(name, content)
        const { source, places } = joinPictures(files.filter(([name]) => isPicture(name)))
        const pictures = this.getFileName(this.emitFile({ type: 'asset', name: 'pictures.bin', source }))
        // Its name changes with its content.
        contents.set(pictures, places.join(' '))

        const version = createHash('sha256')
        for (const [name, content] of contents) version.update(name).update(content)
        const names = [...contents.keys()].filter(name => name !== 'index.html')
        const inOrder = [...names.filter(isDatabase), ...names.filter(name => !isDatabase(name))]
        script.source = script.source
          .toString()
          .replace('%APP_FILES%', [version.digest('hex').slice(0, 12), ...inOrder.map(pathOf)].join(' '))
          .replace('%PICTURES%', [pathOf(pictures), ...places].join(' '))
      },
    },
  }
}
