import { existsSync, readFileSync } from 'node:fs'
import { SourceMap } from 'node:module'
import { join } from 'node:path'

/**
 * Says of each place in the built app that a text names where that is in the source.
 * @param {string} text Such as an error's stack.
 * @param {string} [maps] The folder with the source maps of that build.
 */
export const toSourcePlaces = (text, maps = 'dist/app.maps') =>
  text.replaceAll(/[^\s(]*\/([\w-]+\.js):(\d+):(\d+)/g, (place, script, line, column) => {
    const path = join(maps, `${script}.map`)
    if (!existsSync(path)) return place
    const map = new SourceMap(JSON.parse(readFileSync(path, 'utf8')))
    const { fileName, lineNumber } = map.findOrigin(Number(line), Number(column))
    return fileName ? `${fileName.replace(/^[./]+/, '')}:${lineNumber}` : place
  })
