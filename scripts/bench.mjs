// npm run bench: measures the app in Chromium as on a slow phone, and prints how it does. Fails nothing.
// `npm run bench -- <name>` runs only the measurements whose name holds <name>.
import { installChromium, installPackages, root } from './setup.mjs'

installPackages()
installChromium()
process.chdir(root)
// Views are measured as they are shipped, without what helps to find mistakes.
process.env.NODE_ENV = 'production'
const { createServer } = await import('vite')
const server = await createServer({ logLevel: 'warn', server: { hmr: false, watch: null } })
await server.listen()
try {
  const { measureAll } = await server.ssrLoadModule('/bench/main.ts')
  await measureAll(`http://localhost:${server.httpServer.address().port}`, process.argv.slice(2))
} finally {
  await server.close()
}
process.exit()
