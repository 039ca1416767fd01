// npm run trace: copies error reports from its input, and names the places in the source in place of those in the build.
// `npm run trace -- <folder>` looks for the source maps there: an older build's are no longer beside the app.
import { createInterface } from 'node:readline'
import { toSourcePlaces } from './source_places.mjs'

if (process.stdin.isTTY) console.log('Paste a report:')
for await (const line of createInterface(process.stdin)) console.log(toSourcePlaces(line, process.argv[2]))
