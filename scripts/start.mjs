// npm start: builds the app and the sandbox, then runs the sandbox, which serves the app.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { compressApp } from './compress.mjs'
import { checkPlace, Obstacle, placeIn } from './place.mjs'
import { installPackages, root } from './setup.mjs'

// Whoever ends npm means us, but npm's shell keeps that to itself: its death is all we see.
const shell = process.ppid
if (process.env.npm_lifecycle_event)
  setInterval(() => process.ppid === shell || process.kill(process.pid, 'SIGTERM'), 200).unref()

process.chdir(root)
// Before a new build takes the place of the one that a running sandbox serves.
await checkPlace(placeIn(process.env)).catch(error => {
  if (!(error instanceof Obstacle)) throw error
  console.error(error.message)
  process.exit(1)
})
installPackages()
const { build } = await import('vite')
await build({ logLevel: 'warn' })
await Promise.all([
  compressApp('dist/app'),
  build({ logLevel: 'warn', build: { ssr: 'sandbox/main.ts', outDir: 'dist/sandbox' } }),
])
await import(pathToFileURL(join(root, 'dist/sandbox/main.js')).href)
