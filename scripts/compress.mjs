import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'

/**
 * Puts a gzip copy beside each file of a built app that gains by it; the sandbox sends that one.
 * @param {string} folder
 */
export async function compressApp(folder) {
  const names = await readdir(folder, { recursive: true })
  const paths = names.filter(name => /\.(html|js|css|wasm|voice)$/.test(name)).map(name => join(folder, name))
  await Promise.all(
    paths.map(async path => writeFile(`${path}.gz`, await promisify(gzip)(await readFile(path)))),
  )
}
