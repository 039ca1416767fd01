// npm start: builds the app and the sandbox, then runs the sandbox, which serves the app.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { installPackages, root } from './setup.mjs'

installPackages()
const { build } = await import('vite')
process.chdir(root)
await build({ logLevel: 'warn' })
await build({ logLevel: 'warn', build: { ssr: 'sandbox/main.ts', outDir: 'dist/sandbox' } })
await import(pathToFileURL(join(root, 'dist/sandbox/main.js')).href)
